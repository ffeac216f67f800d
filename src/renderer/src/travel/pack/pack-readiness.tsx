import { Head } from "@renderer/kit/head";
import { Check, CircleAlert } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { composePack, PackSelection } from "./traveler-content";

interface PackReadinessProps {
  content: ReturnType<typeof composePack>;
  selection: PackSelection;
}

/** What the pack has, and what a traveler would miss. */
export function PackReadiness({ content, selection }: PackReadinessProps) {
  const { t } = useTranslation();
  const unconfirmed = content.items.filter(({ status }) => status !== "confirmed").length;
  const contacts = selection.contacts.length;
  const documents = content.documents.length;
  const hints = [
    { isReady: true, text: t("travelPack.approvedVersion", { version: content.approved_version }) },
    { isReady: unconfirmed === 0, text: t("travelPack.unconfirmed", { count: unconfirmed }) },
    {
      isReady: contacts > 0,
      text: contacts
        ? t("travelPack.contactsSelected", { count: contacts })
        : t("travelPack.missingContacts"),
    },
    {
      isReady: documents > 0,
      text: documents
        ? t("travelPack.documentsSelected", { count: documents })
        : t("travelPack.missingDocuments"),
    },
    {
      isReady: selection.practical !== "",
      text: t(selection.practical ? "travelPack.practicalAdded" : "travelPack.missingPractical"),
    },
  ];
  return (
    <section>
      <Head title={t("travelPack.readiness")} />
      <ul className="grid gap-1.5">
        {hints.map(({ isReady, text }) => {
          const Icon = isReady ? Check : CircleAlert;
          return (
            <li key={text} className="flex gap-2">
              <Icon className={`icon mt-0.5 ${isReady ? "good" : "warn"}`} />
              <span className="min-w-0">{text}</span>
            </li>
          );
        })}
      </ul>
    </section>
  );
}
