/*
 * Draws a travel pack the way the traveler gets it, either from content just composed or from a
 * version saved earlier. A saved row is first parsed and checked, and then goes through the same
 * component, so both look alike. Items appear in the order given, which the callers' data has
 * already settled by day and time. Opening a document is left to the caller.
 */
import { LinkButton } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { shownTitle } from "@shared/content/readable-title";
import type { FlatRow } from "@shared/records/travel-operations";
import { travelText } from "@shared/travel/travel-values";
import { dayText } from "@shared/util/day-text";
import { useTranslation } from "react-i18next";
import { savedTravelerContent, type TravelerContent } from "./traveler-content";

interface TravelerPreviewProps {
  /**
   * Most texts in it may be null or missing, since saved versions are checked against a schema
   * that allows this.
   */
  content: TravelerContent;
  /**
   * Gets the id of a document from the content, which the caller turns into a record to open.
   */
  openDocument(id: string): void;
}

/** A travel pack as the traveler will see it. */
export function TravelerPreview({ content, openDocument }: TravelerPreviewProps) {
  const { t, i18n } = useTranslation();
  // Dates may be null or missing, while `dayText` is given a string in either case.
  const day = (date?: string | null) => dayText(date ?? "", i18n.language);
  const { trip, items, contacts, documents, practical_information: practical } = content;
  // Contacts and documents disappear when there are none, but practical information keeps its
  // heading and says that it is missing. Only the exact status `confirmed` reads as confirmed;
  // null, `cancelled` or an unknown status is shown as unconfirmed. Missing parts are dropped
  // before joining, so a contact with a name and an email but no phone gets one separator, not
  // two.
  return (
    <article className="card grid gap-6 p-6" data-span="full">
      <header>
        <p className="small quiet">{t("travelPack.travelerPreview")}</p>
        <h3 className="title wrap-anywhere">{shownTitle(trip.name ?? "", trip.id ?? "")}</h3>
        <p className="soft">{`${day(trip.start)} — ${day(trip.end)}`}</p>
      </header>
      <ol className="grid list-decimal gap-4 pl-6">
        {items.map((item) => (
          <li key={item.id} className="wrap-anywhere marker:text-quiet">
            <span className="small quiet">{[day(item.date), item.time].filter(Boolean).join(" ")}</span>
            <h4 className="read strong">{item.name}</h4>
            {item.description && <p className="whitespace-pre-wrap">{item.description}</p>}
            <p className={item.status === "confirmed" ? "small good" : "small warn"}>
              {t(item.status === "confirmed" ? "travelOps.confirmed" : "travelPack.unconfirmedItem")}
            </p>
          </li>
        ))}
      </ol>
      {contacts.length > 0 && (
        <section>
          <Head of="group" title={t("travelPack.contacts")} className="mb-1" />
          {contacts.map(({ id, name, phone, email }) => (
            <p key={id} className="wrap-anywhere">
              {[name, phone, email].filter(Boolean).join(" · ")}
            </p>
          ))}
        </section>
      )}
      {documents.length > 0 && (
        <section>
          <Head of="group" title={t("travelPack.documents")} className="mb-1" />
          <ul className="grid justify-items-start gap-1">
            {documents.map(({ id, name }) => (
              <li key={id}>
                <LinkButton className="text-left wrap-anywhere" onClick={() => openDocument(id)}>
                  {name}
                </LinkButton>
              </li>
            ))}
          </ul>
        </section>
      )}
      <section>
        <Head of="group" title={t("travelPack.practical")} className="mb-1" />
        {practical ? (
          <p className="wrap-anywhere whitespace-pre-wrap">{practical}</p>
        ) : (
          <p className="quiet">{t("travelPack.missingPractical")}</p>
        )}
      </section>
    </article>
  );
}

interface SavedTravelerPreviewProps {
  row: FlatRow;
  openDocument(id: string): void;
}

/** The same of a version that was saved earlier, maybe by another program. */
export function SavedTravelerPreview({ row, openDocument }: SavedTravelerPreviewProps) {
  const { t } = useTranslation();
  // The text has to be JSON of the format `traveler-preview/1` with all required parts. Broken
  // JSON, another format or an item without a name shows the notice instead of half a pack. Items
  // are sorted on the way, so older versions follow the same order.
  const content = savedTravelerContent(travelText(row, "content"));
  if (!content) return <Notice variant="bad">{t("travelPack.unavailable")}</Notice>;
  return <TravelerPreview content={content} openDocument={openDocument} />;
}
