/*
 * Offers the layouts of a saved view as choices, labelled in the current language, for pickers to
 * show.
 */
import type { Choice } from "@renderer/kit/choice";
import type { SavedZolView } from "@shared/content/saved-views";
import { useTranslation } from "react-i18next";

export function useLayoutChoices(): Choice<SavedZolView["layout"]>[] {
  const { t } = useTranslation();
  return [
    { value: "table", label: t("zol.table") },
    { value: "cards", label: t("zol.cards") },
  ];
}
