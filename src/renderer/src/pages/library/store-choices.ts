import type { Choice } from "@renderer/kit/choice";
import type { LibraryEntry } from "@shared/content/types";
import type { Translate } from "@shared/i18n/translate";

export const storeLabel = ({ personal, name }: LibraryEntry, t: Translate): string =>
  personal ? t("contentLibrary.personal") : name;

export const storeChoices = (stores: readonly LibraryEntry[], t: Translate): Choice<string>[] =>
  stores.map((store) => ({ value: store.id, label: storeLabel(store, t) }));

/** Where something new can be saved. */
export const destinationChoices = (stores: readonly LibraryEntry[], t: Translate): Choice<string>[] =>
  storeChoices(
    stores.filter(({ status }) => status !== "unavailable"),
    t,
  );
