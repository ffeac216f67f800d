/*
 * Lists the collections that are not yet in the sidebar, grouped and searchable, and adds the one
 * the user clicks. The list is worked out anew on each render from the draft's model and
 * navigation, so an added collection drops out by itself. The same component serves two places,
 * and the technical flag splits the collections between them without overlap.
 */
import { Field } from "@renderer/kit/field";
import { Row } from "@renderer/kit/row";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { matchesTokens } from "@shared/util/token-search";
import { Plus, Search } from "lucide-react";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { type CustomizationDraft, navigationOf, writeNavigation } from "./customization-draft";
import {
  addNavigationItem,
  entityLabel,
  GROUP_TEXTS,
  MAX_NAVIGATION_ITEMS,
  NAVIGATION_GROUPS,
  navigationGroup,
  navigationOptions,
} from "./navigation";

interface ItemPickerProps {
  draft: CustomizationDraft;
  /** Offers the supporting collections, with their keys; otherwise all others. */
  technical?: boolean;
}

/** Adds collections to the sidebar. */
export function ItemPicker({ draft, technical = false }: ItemPickerProps) {
  const { t } = useTranslation();
  const [query, setQuery] = useState("");
  const picker = useRef<HTMLDivElement>(null);
  // A clicked row vanishes once its collection is in the sidebar, and the focused element with it.
  // The callback offers the search field as the place to go on from.
  useKeptFocus(picker, () => picker.current?.querySelector("input"));

  const { kind } = draft.current.experience;
  const navigation = navigationOf(draft);
  const options = navigationOptions(draft.model);
  // At the limit the rows are disabled and a status line tells why, while searching still works. A
  // list that is already longer than the limit counts as full too.
  const full = navigation.length >= MAX_NAVIGATION_ITEMS;

  // The first filter drops what the sidebar has and keeps one side of the split: "advanced"
  // collections when technical is set, all the others when it is not. The search then looks at the
  // label and the key, so a collection can be found by either.
  const candidates = options
    .map((entity) => ({
      key: entity.key,
      label: entityLabel(entity, entity.key, kind === "travel", t),
      group: navigationGroup(entity.key, kind),
    }))
    .filter(({ key, group }) => !navigation.includes(key) && (group === "advanced") === technical)
    .filter(({ key, label }) => matchesTokens(query, [label, key]));

  // The helper gets the keys of all options, not just the candidates on view, and checks the limit
  // and duplicates again. If the key does not fit, it returns the navigation as it was.
  const add = (key: string) =>
    writeNavigation(
      draft,
      addNavigationItem(
        navigation,
        key,
        options.map((entity) => entity.key),
      ),
    );

  return (
    <div ref={picker} className="grid gap-3">
      <Field
        icon={Search}
        aria-label={t("customization.searchItems")}
        placeholder={t("customization.searchItems")}
        value={query}
        onChange={(event) => setQuery(event.target.value)}
        // Enter would send the form around it.
        onKeyDown={(event) => event.key === "Enter" && event.preventDefault()}
        autoFocus={!technical}
      />
      {full && (
        <p className="small quiet" role="status">
          {t("customization.limit", { count: MAX_NAVIGATION_ITEMS })}
        </p>
      )}
      {NAVIGATION_GROUPS.map((group) => {
        // Sections follow the fixed group order, whatever order the model has. A group without
        // matches leaves no heading behind, and with technical set the advanced group is the sole
        // one that can have members.
        const members = candidates.filter((candidate) => candidate.group === group);
        return (
          members.length > 0 && (
            <section key={group} aria-label={t(GROUP_TEXTS[group])}>
              <h4 className="caption">{t(GROUP_TEXTS[group])}</h4>
              <div className="-mx-2 grid grid-cols-[repeat(auto-fill,minmax(15rem,1fr))]">
                {members.map(({ key, label }) => (
                  <Row
                    key={key}
                    label={label}
                    more={technical ? key : undefined}
                    disabled={draft.paused || full}
                    onClick={() => add(key)}
                  >
                    <Plus className="icon" />
                  </Row>
                ))}
              </div>
            </section>
          )
        );
      })}
      {candidates.length === 0 && <p className="quiet">{t("customization.noItems")}</p>}
    </div>
  );
}
