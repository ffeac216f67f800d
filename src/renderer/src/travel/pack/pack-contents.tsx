import { Checkbox } from "@renderer/kit/checkbox";
import { TextArea } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { Select } from "@renderer/kit/select";
import type { TextKey } from "@shared/i18n/translate";
import type { TravelPackSource } from "@shared/records/travel-operations";
import { dayText } from "@shared/util/day-text";
import { useTranslation } from "react-i18next";
import { type DocumentKind, type PackSelection, withDocument, withTick } from "./traveler-content";

const DOCUMENT_KINDS: [kind: DocumentKind | "", label: TextKey][] = [
  ["", "travelPack.exclude"],
  ["ticket", "travelPack.ticket"],
  ["voucher", "travelPack.voucher"],
  ["practical_information", "travelPack.practical"],
];

interface PackContentsProps {
  source: TravelPackSource;
  selection: PackSelection;
  onChange(selection: PackSelection): void;
}

/** Where an advisor chooses what a traveler will get. */
export function PackContents({ source, selection, onChange }: PackContentsProps) {
  const { t, i18n } = useTranslation();
  const change = (changes: Partial<PackSelection>) => onChange({ ...selection, ...changes });
  return (
    <>
      <Ticks
        title={t("workspaceHub.itinerary")}
        options={source.items.map(({ id, date, name, status }) => ({
          id,
          label: [date && dayText(date, i18n.language), name].filter(Boolean).join(" · "),
          note: t(status === "confirmed" ? "travelOps.confirmed" : "travelPack.unconfirmedItem"),
        }))}
        ticked={selection.items}
        onChange={(items) => change({ items })}
      />
      <Ticks
        title={t("travelPack.contacts")}
        options={source.contacts.map(({ id, name, phone, email }) => ({
          id,
          label: `${name} · ${phone || email || t("travelOps.missingInformation")}`,
        }))}
        ticked={selection.contacts}
        onChange={(contacts) => change({ contacts })}
      />
      <section>
        <Head title={t("travelPack.documents")} line={t("travelPack.documentReview")} />
        <ul className="grid gap-3">
          {source.documents.map(({ id, name }) => (
            <li key={id} className="flex flex-wrap items-center gap-x-4 gap-y-1">
              <span className="min-w-48 flex-1 wrap-anywhere">{name}</span>
              <Select<DocumentKind | "">
                aria-label={name}
                value={selection.documents.find((each) => each.id === id)?.kind ?? ""}
                options={DOCUMENT_KINDS.map(([value, label]) => ({ value, label: t(label) }))}
                onChange={(kind) => change({ documents: withDocument(selection.documents, id, kind) })}
              />
            </li>
          ))}
        </ul>
      </section>
      <section>
        <Head title={t("travelPack.practical")} />
        <TextArea
          aria-label={t("travelPack.practical")}
          rows={6}
          placeholder={t("travelPack.practicalPlaceholder")}
          value={selection.practical}
          onChange={({ target }) => change({ practical: target.value })}
        />
      </section>
    </>
  );
}

interface TicksProps {
  title: string;
  options: { id: string; label: string; note?: string }[];
  ticked: string[];
  onChange(ticked: string[]): void;
}

function Ticks({ title, options, ticked, onChange }: TicksProps) {
  return (
    <section>
      <Head title={title} />
      <ul className="grid gap-2">
        {options.map(({ id, label, note }) => (
          <li key={id}>
            <Checkbox
              checked={ticked.includes(id)}
              onChange={(isTicked) => onChange(withTick(ticked, id, isTicked))}
              label={
                <span className="wrap-anywhere">
                  {label} {note && <span className="small quiet">{note}</span>}
                </span>
              }
            />
          </li>
        ))}
      </ul>
    </section>
  );
}
