/*
 * Offers the supporting collections through the item picker and the whole set of customizations as
 * editable JSON. The text is held by the caller: null means the JSON box mirrors the
 * customizations, and the first edit turns it into a string that stands on its own.
 */
import { LinkButton } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { TextArea } from "@renderer/kit/field";
import { useTranslation } from "react-i18next";
import type { BlueprintCustomizations, CustomizationDraft } from "./customization-draft";
import { ItemPicker } from "./item-picker";

interface AdvancedSectionProps {
  draft: CustomizationDraft;
  customizations: BlueprintCustomizations;
  /** The JSON being written, if any. */
  text: string | null;
  /**
   * A string makes the typed text the one in force; null drops it, and the box shows the
   * customizations again.
   */
  onText(text: string | null): void;
}

/** What only few need: supporting collections, and the parts that have no control of their own. */
export function AdvancedSection({ draft, customizations, text, onText }: AdvancedSectionProps) {
  const { t } = useTranslation();
  // An emptied box gives "", which is not null, so it stays empty and the discard button stays
  // visible. Testing for truthiness instead would bring the generated JSON back as soon as the
  // user cleared the text.
  return (
    <>
      <div>
        <Disclosure title={t("customization.technical")}>
          <p className="soft mb-3">{t("customization.technicalHint")}</p>
          <ItemPicker draft={draft} technical />
        </Disclosure>
        <Disclosure title={t("blueprint.customizationJson")}>
          <p className="soft mb-3">{t("blueprint.advancedHint")}</p>
          <TextArea
            aria-label={t("blueprint.customizationJson")}
            code
            rows={14}
            value={text ?? JSON.stringify(customizations, null, 2)}
            onChange={({ target }) => onText(target.value)}
          />
          {text !== null && (
            <LinkButton className="mt-2" onClick={() => onText(null)}>
              {t("customization.discardJson")}
            </LinkButton>
          )}
        </Disclosure>
      </div>
      <p className="small quiet">{t("customization.modelHint")}</p>
    </>
  );
}
