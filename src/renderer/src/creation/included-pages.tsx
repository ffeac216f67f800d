/*
 * Tells the user, in a creation form, which pages a new record brings along. If the model has none
 * made for this entity, a single line says so, worded differently for a person. Otherwise the page
 * template's name and its child pages are shown, or built-in words where there is no template.
 */
import { Head } from "@renderer/kit/head";
import { autoCreateRecordPages, pageTemplateOf, recordPageKind } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";

/** The pages that come with a new record, or where they will be found. */
export function IncludedPages({ model, entity }: { model: ZolModel; entity: ZolEntity }) {
  const { t } = useTranslation();
  if (!autoCreateRecordPages(model, entity.key)) {
    const isPerson = recordPageKind(model, entity.key) === "person";
    return <p className="quiet">{t(isPerson ? "zolCreate.personRecord" : "blueprint.recordOnly")}</p>;
  }
  // The template's name goes before the built-in words, which are chosen by the entity's key
  // alone.
  const template = pageTemplateOf(model, entity.key);
  const builtIn = t(entity.key === "trip" ? "zolCreate.tripPages" : "zolCreate.clientPages");
  return (
    <section data-span="full">
      <Head of="group" title={t("zolCreate.included")} />
      <p>{template ? t("blueprint.workingPage", { name: template.label }) : builtIn}</p>
      {template && template.children.length > 0 && (
        <ul className="list-disc pl-5">
          {template.children.map(({ key, label }) => (
            <li key={key}>{label}</li>
          ))}
        </ul>
      )}
      <p className="small quiet">{t("zolCreate.localPages")}</p>
    </section>
  );
}
