/*
 * Offers a way from the household's people and messages to the user's own, by switching the app's
 * current view to comms. The section decides which heading and button appear.
 */
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import type { ContentSection } from "@renderer/navigation/navigation-target";
import { useAppStore } from "@renderer/store/app-store";
import { useTranslation } from "react-i18next";

/**
 * Landing and view change in one update, so no subscriber sees the comms view with the earlier
 * landing.
 */
const showContacts = () => useAppStore.setState({ commsLanding: "people", currentView: "comms" });
/**
 * Goes through the store's own action, looked up at the click, and names no landing.
 */
const showInbox = () => useAppStore.getState().setCurrentView("comms");

/** Beside the people and messages of the household: the user's own are elsewhere. */
export function PrivateComms({ section }: { section: ContentSection }) {
  const { t } = useTranslation();
  if (section === "family-people")
    return (
      <section aria-label={t("familyOffice.privateContactsHeading")}>
        <Head title={t("familyOffice.privateContactsHeading")} line={t("familyOffice.privateContactsHelp")}>
          <Button onClick={showContacts}>{t("familyOffice.openPrivateContacts")}</Button>
        </Head>
      </section>
    );
  if (section === "family-messages")
    return (
      <section aria-label={t("familyOffice.privateCommsHeading")}>
        <Head title={t("familyOffice.privateCommsHeading")} line={t("familyOffice.privateCommsHelp")}>
          <Button onClick={showInbox}>{t("familyOffice.openPrivateComms")}</Button>
        </Head>
      </section>
    );
  // Other sections have no private counterpart here, so the component can be placed without a
  // check.
  return null;
}
