import { LinkButton } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Notice } from "@renderer/kit/notice";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { ProfileFailure } from "../people/profile-failure";
import type { Panel } from "./panel";
import { cloudItem } from "./sections";

/** The user's contacts at the hosted service, whoever of them has written. */
export function CloudContacts({ panel }: { panel: Panel }) {
  const { t } = useTranslation();
  const { contacts, cloudFailed, isOffline } = useStore(panel.store);
  return (
    <Disclosure title={t("commsHome.cloudDirectory")} defaultOpen className="mx-2">
      {cloudFailed && isOffline && <Notice variant="warn">{t("commsClientShare.offline")}</Notice>}
      {cloudFailed && !isOffline && <ProfileFailure error="peopleGrantRequired" />}
      {contacts.length > 0 && (
        <ul className="grid gap-3">
          {contacts.map((person, index) => (
            <li key={person.id || index}>
              <LinkButton onClick={() => panel.select(cloudItem(person))}>{person.name}</LinkButton>
              <p className="small quiet">{t("commsHome.cloudPersonHint")}</p>
            </li>
          ))}
        </ul>
      )}
    </Disclosure>
  );
}
