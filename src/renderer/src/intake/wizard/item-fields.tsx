/*
 * Lets the user change the name, category, destination, links, reuse and skip mark of one item.
 * Nothing is stored here: each control passes a small patch to onEdit, and the new values come
 * back with the item. The options and the search text come from the parent. The selects work with
 * strings, so destinations are turned into keys by destinationKey and found again by comparing
 * those keys.
 */
import { Checkbox } from "@renderer/kit/checkbox";
import { Field, Labelled } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { SelectField } from "@renderer/kit/select-field";
import { MAX_TITLE_LENGTH } from "@shared/content/content-model";
import { MAX_INTAKE_SEARCH_LENGTH } from "@shared/intake/file-intake";
import type { IntakeItem } from "@shared/intake/intake-batch";
import { isDuplicate } from "@shared/intake/item-rules";
import type { MouseEvent } from "react";
import { useTranslation } from "react-i18next";
import { fileCategoryChoices } from "../file-category-label";
import {
  chosenLinks,
  destinationKey,
  destinationTitle,
  type ItemPatch,
  linkOptions,
  moveTo,
} from "./review-items";
import type { Destinations } from "./use-destinations";

/** No file can be called so. */
const REFUSED_CHARACTERS = /[/\\\p{Cc}]/gu;

interface ItemFieldsProps {
  item: IntakeItem;
  locked: boolean;
  destinations: Destinations;
  privateLabel: string;
  onEdit(patch: ItemPatch): void;
}

/** What the user decides about a document before it is filed. */
export function ItemFields({
  item,
  locked,
  destinations: { options, search, setSearch, unchosen },
  privateLabel,
  onEdit,
}: ItemFieldsProps) {
  const { t } = useTranslation();
  const { name, category, destination, links, skipped, reuse } = item;
  // These two are taken out because the rest is spread onto the search field as its props.
  const { isUnchosen, noteSearch, ...asking } = unchosen;
  // Only the kind "private" goes under the private label. Any other kind, "page" as well as
  // "shared", is listed under the shared one.
  const choicesOf = (isPrivate: boolean) =>
    options
      .filter(({ kind }) => (kind === "private") === isPrivate)
      .map((option) => ({ value: destinationKey(option), label: destinationTitle(option) }));

  // A key that matches no option, such as that of the "choose" entry, reaches moveTo as null.
  function chooseDestination(key: string) {
    const chosen = options.find((option) => destinationKey(option) === key);
    noteSearch("");
    onEdit(moveTo(item, chosen ?? null));
  }

  // Takes the element and not an event, so that the list's change event and switchLink can both
  // end here. It reads the whole selection anew, so the patch replaces all links.
  function chooseLinks({ selectedOptions }: HTMLSelectElement) {
    if (destination?.kind !== "shared") return;
    const keys = Array.from(selectedOptions, ({ value }) => value);
    noteSearch("");
    onEdit({ links: chosenLinks(linkOptions(options, destination), keys) });
  }

  /** The list's own click drops what was chosen before, and takes nothing back. */
  function switchLink(event: MouseEvent<HTMLSelectElement>) {
    // With A and B chosen, a press on C gives A, B and C, and another press on B leaves A and C.
    // Other mouse buttons, and presses beside an option, are left to the browser.
    const { target: option, currentTarget: list } = event;
    if (event.button !== 0 || !(option instanceof HTMLOptionElement)) return;
    // This also keeps the browser from focusing the list, which is why that is done by hand below.
    event.preventDefault();
    // Read before the focus and the selection change, as either can scroll the list.
    const { scrollTop } = list;
    list.focus();
    option.selected = !option.selected;
    chooseLinks(list);
    // The browser goes to the first chosen one.
    setTimeout(() => list.scrollTo({ top: scrollTop }));
  }

  // Each slash, backslash or control character in the name turns into a hyphen while the user
  // types, so "a/b" becomes "a-b". The search field's ref is a new function when isUnchosen or
  // locked changes, so React calls it again and the validity message keeps up. React also calls it
  // with null, hence the optional call.
  return (
    <Fields disabled={locked}>
      <Field
        label={t("intake.displayName")}
        maxLength={MAX_TITLE_LENGTH}
        value={name}
        onChange={(event) => onEdit({ name: event.target.value.replace(REFUSED_CHARACTERS, "-") })}
      />
      <SelectField
        label={t("intake.type")}
        value={category}
        options={fileCategoryChoices(t)}
        onChange={(chosen) => onEdit({ category: chosen })}
      />
      <Field
        label={t("intake.findDestination")}
        maxLength={MAX_INTAKE_SEARCH_LENGTH}
        value={search}
        ref={(input) => input?.setCustomValidity(isUnchosen && !locked ? t("intake.choose") : "")}
        {...asking}
        onChange={({ target }) => {
          setSearch(target.value);
          noteSearch(target.value);
        }}
      />
      <SelectField
        label={t("intake.destination")}
        hint={destination ? (destination.kind === "private" ? privateLabel : t("intake.shared")) : undefined}
        value={destination ? destinationKey(destination) : ""}
        options={[{ value: "", label: t("intake.choose") }]}
        groups={[
          { label: t("intake.shared"), options: choicesOf(false) },
          { label: privateLabel, options: choicesOf(true) },
        ]}
        onChange={chooseDestination}
      />
      {destination?.kind === "shared" && (
        <Labelled label={t("intake.related")}>
          {(control) => (
            <select
              {...control}
              className="field"
              multiple
              size={3}
              value={links.map(destinationKey)}
              onMouseDown={switchLink}
              onChange={({ target }) => chooseLinks(target)}
            >
              {linkOptions(options, destination).map((option) => (
                <option key={destinationKey(option)} value={destinationKey(option)}>
                  {destinationTitle(option)}
                </option>
              ))}
            </select>
          )}
        </Labelled>
      )}
      {isDuplicate(item) && (
        <Checkbox
          label={t("intake.duplicate")}
          checked={reuse}
          onChange={(accepted) => onEdit({ reuse: accepted })}
        />
      )}
      <Checkbox
        label={t("intake.skip")}
        checked={skipped}
        onChange={(isSkipped) => onEdit({ skipped: isSkipped })}
      />
    </Fields>
  );
}
