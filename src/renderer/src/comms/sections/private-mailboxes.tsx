import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { SignInNotice } from "@renderer/records/sign-in-notice";
import { useAppStore } from "@renderer/store/app-store";
import { openExternal } from "@renderer/util/open-external";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { Panel } from "./panel";

/** The user's own mailboxes at the hosted service, in which drafts of replies are kept. */
export function PrivateMailboxes({ panel }: { panel: Panel }) {
  const { t } = useTranslation();
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id ?? "");
  const { mailboxes, cloudFailed, isOffline } = useStore(panel.store);
  const { data, connectUrl, grantRequired, access } = mailboxes;
  const mayDraft = access.draft && !grantRequired;
  return (
    <section className="grid justify-items-start gap-2 border-t border-border pt-4">
      <Head of="group" title={t("commsHome.privateMail")} className="mb-0" />
      <p className="soft">{t("commsHome.privateMailHelp")}</p>
      {(cloudFailed || grantRequired) && (
        <SignInNotice workspaceId={workspaceId} error={isOffline ? "offline" : "sign-in-again"}>
          <Notice variant="warn">
            {t(isOffline ? "commsClientShare.offline" : "commsPerson.privateMailGrantRequired")}
          </Notice>
        </SignInNotice>
      )}
      {data.mailboxes.map((mailbox, index) => (
        <p key={mailbox.id || index}>
          {mailbox.address} ·{" "}
          {t(mayDraft && mailbox.connected ? "commsHome.draftGranted" : "commsHome.draftUnknown")}
        </p>
      ))}
      <p className="small quiet">{t("commsHome.managementUnavailable")}</p>
      {connectUrl && (
        <Button onClick={() => openExternal(connectUrl)}>{t("commsPerson.connectPrivateGmail")}</Button>
      )}
    </section>
  );
}
