/*
 * Shows the sidebar's collections in order, with buttons to move or hide each, and a picker that
 * opens below to add more. The list is not kept here: it is read from the draft on each render,
 * and each action writes a whole new list back to the draft. The open state of the picker is the
 * one thing held locally.
 */
import { Button, LinkButton } from "@renderer/kit/button";
import { Item, Items } from "@renderer/kit/item";
import { MoveButtons } from "@renderer/kit/move-buttons";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { Plus, X } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { type CustomizationDraft, navigationOf, writeNavigation } from "./customization-draft";
import { ItemPicker } from "./item-picker";
import { entityLabel, MAX_NAVIGATION_ITEMS, moveNavigationItem, navigationOptions } from "./navigation";

interface SidebarSectionProps {
  draft: CustomizationDraft;
  /**
   * Called from the link under the picker, which leads to the collections the picker does not
   * offer here.
   */
  onAdvanced(): void;
}

/** Which collections the sidebar offers, in which order. */
export function SidebarSection({ draft, onAdvanced }: SidebarSectionProps) {
  const { t } = useTranslation();
  const [picking, setPicking] = useState(false);
  const count = navigationOf(draft).length;
  // The fieldset disables the move, hide and add buttons together while the draft is paused. The
  // picker stands outside it, so its rows check the pause themselves and its search stays usable.
  return (
    <>
      <fieldset className="contents" disabled={draft.paused}>
        <h3 className="lineup">
          <span className="strong">{t("customization.shown")}</span>
          <span className="small quiet">
            {t("customization.itemCount", { count, max: MAX_NAVIGATION_ITEMS })}
          </span>
        </h3>
        <ShownItems draft={draft} />
        <Button
          icon={picking ? X : Plus}
          className="justify-self-start"
          aria-expanded={picking}
          onClick={() => setPicking(!picking)}
        >
          {t(picking ? "customization.closePicker" : "customization.addItem")}
        </Button>
      </fieldset>
      {picking && (
        <>
          <ItemPicker draft={draft} />
          <LinkButton className="justify-self-start" onClick={onAdvanced}>
            {t("customization.moreCollections")}
          </LinkButton>
        </>
      )}
      <p className="small quiet">{t("customization.hideHint")}</p>
    </>
  );
}

function ShownItems({ draft }: { draft: CustomizationDraft }) {
  const { t } = useTranslation();
  const list = useRef<HTMLUListElement>(null);
  // Hiding an item removes the button that had the focus. The callback offers the first button in
  // the list that is enabled, since a disabled one cannot take focus; with no list on the page it
  // yields undefined.
  useKeptFocus(list, () => list.current?.querySelector("button:enabled"));

  const { entities } = draft.model;
  const isTravel = draft.current.experience.kind === "travel";
  const navigation = navigationOf(draft);
  // Kept apart from the entities because an entity can be in the model and still not qualify as a
  // collection.
  const available = navigationOptions(draft.model).map(({ key }) => key);

  // This return has to come after the hooks above, because React needs the same hooks to run in
  // each render, whether the list is empty or not.
  if (navigation.length === 0) return <p className="quiet">{t("customization.emptySidebar")}</p>;
  return (
    <Items ref={list}>
      {navigation.map((key, index) => {
        // The entity can be undefined when the sidebar holds a key the model does not have. Such a
        // row is still listed, marked as unavailable, so the user can move or hide it.
        const entity = entities.find((each) => each.key === key);
        const name = entityLabel(entity, key, isTravel, t);
        // Hiding takes one entry out of a copy: toSpliced(1, 1) on ["a", "b", "c"] gives ["a",
        // "c"]. The array may be the blueprint's own, so it must not be spliced in place. The
        // collection's key identifies the row, which lets React keep a row's element when its
        // position changes.
        return (
          <Item
            key={key}
            lead={<span className="figures quiet w-5 text-right">{index + 1}</span>}
            title={name}
            actions={
              <>
                <MoveButtons
                  labels={[t("tripPage.moveUp", { name }), t("tripPage.moveDown", { name })]}
                  index={index}
                  count={navigation.length}
                  onMove={(delta) => writeNavigation(draft, moveNavigationItem(navigation, index, delta))}
                />
                <Button
                  variant="bare"
                  size="short"
                  aria-label={t("customization.hideItem", { name })}
                  onClick={() => writeNavigation(draft, navigation.toSpliced(index, 1))}
                >
                  {t("customization.hide")}
                </Button>
              </>
            }
          >
            {!available.includes(key) && (
              <span className="small quiet">{t("customization.unavailable")}</span>
            )}
          </Item>
        );
      })}
    </Items>
  );
}
