/*
 * Shows one household record for reading: title and state, who owns it and when it was updated,
 * its fields, and the evidence it rests on. The fields are listed by whatever keys the record has,
 * so no kind needs a layout of its own. Actions come in as children and stand at the end. The
 * short state label is shared with the record list.
 */
import { Head } from "@renderer/kit/head";
import { OutsideLink } from "@renderer/kit/outside-link";
import type { FamilyRecord } from "@shared/records/family-records";
import { isString } from "@shared/util/guards";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";

/**
 * An archived record shows that instead of its revision number, not both.
 */
export function RecordState({ record: { archived, revision } }: { record: FamilyRecord }) {
  const { t } = useTranslation();
  return (
    <span className="small quiet shrink-0">
      {archived ? t("familyOffice.archived") : t("familyOffice.revision", { revision })}
    </span>
  );
}

interface OwnedRecordDetailsProps {
  record: FamilyRecord;
  /** What can be done with it. */
  children?: ReactNode;
}

/** One record, with what it rests on. */
export function OwnedRecordDetails({ record, children }: OwnedRecordDetailsProps) {
  const { t } = useTranslation();
  const { title, accessClass, updatedAt, ownerActor, fields, evidence } = record;
  // An empty owner counts as none, as does null, and falls back to the label for shared ownership.
  const owner = ownerActor || t("familyOffice.sharedOwner");
  // Field values that aren't strings are written as JSON, since React can't render a plain object:
  // a list of a and b appears as ["a","b"]. Strings keep their line breaks. Evidence becomes a
  // link only if it has a url. The date is the first ten characters of updatedAt, without
  // conversion to local time.
  return (
    <article className="grid grid-cols-[minmax(0,1fr)] gap-4">
      <div>
        <Head of="group" className="mb-1" title={title}>
          <RecordState record={record} />
        </Head>
        <p className="small quiet">
          {t("familyOffice.recordMetadata", { scope: accessClass, date: updatedAt.slice(0, 10) })}
        </p>
        <p className="small quiet wrap-anywhere">{t("familyOffice.recordAuthority", { owner })}</p>
      </div>
      <dl className="grid grid-cols-[minmax(0,1fr)] gap-3">
        {Object.entries(fields).map(([key, value]) => (
          <div key={key} className="wrap-anywhere">
            <dt className="strong">{key}</dt>
            <dd className="read whitespace-pre-wrap">{isString(value) ? value : JSON.stringify(value)}</dd>
          </div>
        ))}
      </dl>
      {evidence.length > 0 && (
        <section>
          <h4 className="strong">{t("familyOffice.recordEvidence")}</h4>
          <ul className="grid gap-1">
            {evidence.map(({ source, id, url }, index) => (
              <li key={index} className="wrap-anywhere">
                {url ? <OutsideLink address={url}>{`${source} · ${id}`}</OutsideLink> : `${source} · ${id}`}
              </li>
            ))}
          </ul>
        </section>
      )}
      {children}
    </article>
  );
}
