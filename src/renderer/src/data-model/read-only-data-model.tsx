/*
 * Shows a record model with nothing to act on: its table count and version, its tables and its
 * digest. `ModelTables` gets no provenance here, so the columns for the introducing and last
 * changing version are left out. A model without a schema version gets a text of its own instead
 * of a number.
 */
import { Disclosure } from "@renderer/kit/disclosure";
import { Meta } from "@renderer/kit/head";
import type { ZolModel } from "@shared/records/zol-model";
import { useTranslation } from "react-i18next";
import { ModelTables } from "./model-tables";

/** The tables and fields that a connection may see. */
export function ReadOnlyDataModel({ model }: { model: ZolModel }) {
  const { t } = useTranslation();
  const { entities, schemaVersion, modelDigest } = model;
  return (
    <section aria-label={t("schema.title")}>
      <p className="quiet">{t("configuration.readOnlyHint")}</p>
      <Meta className="my-4">
        <span>{t("configuration.tableCount", { count: entities.length })}</span>
        <span>
          {schemaVersion
            ? t("schema.current", { version: schemaVersion })
            : t("configuration.noTrackedVersion")}
        </span>
      </Meta>
      <ModelTables entities={entities} />
      <Disclosure title={t("configuration.modelFingerprint")}>
        <p className="code wrap-anywhere">{modelDigest}</p>
      </Disclosure>
    </section>
  );
}
