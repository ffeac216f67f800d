import { AdvisorBookingLink } from "@renderer/hosted/advisor-booking-link";
import type { ConnectMode } from "@renderer/hosted/connect-workspace-dialog";
import { Button, LinkButton } from "@renderer/kit/button";
import { cx } from "@renderer/kit/class-names";
import { BoatMark } from "@renderer/kit/marks";
import { Notice } from "@renderer/kit/notice";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { useAttempt } from "@renderer/util/use-attempt";
import { openLocalFolder } from "@renderer/workspaces/open-local-folder";
import { ORU_DESKTOP_PRODUCT_NAME } from "@shared/app/product-name";
import { ChevronRight, Cloud, Folder } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import styles from "./workspace-welcome.module.css";

const ConnectWorkspaceDialog = dialogOnDemand(
  async () => (await import("@renderer/hosted/connect-workspace-dialog")).ConnectWorkspaceDialog,
);

/** All that the window shows until there is a workspace. */
export function WorkspaceWelcome() {
  const { t } = useTranslation();
  const [mode, setMode] = useState<ConnectMode | null>(null);
  const { busy, failed, attempt } = useAttempt();
  const folderButton = useFocusAfterBusy<HTMLButtonElement>(busy);
  // A cancelled picker is no failure.
  const openFolder = () => attempt(async () => void (await openLocalFolder()));

  return (
    <main className={cx("scroll", styles.welcome)}>
      <Horizon />
      <div className={styles.welcomeShore}>
        <h1 className="greeting">{t("onboarding.welcome", { product: ORU_DESKTOP_PRODUCT_NAME })}</h1>
        <p className="read soft mt-2">{t("onboarding.intro")}</p>
        <fieldset className="mt-6 flex flex-wrap items-center gap-2" disabled={busy}>
          <Button variant="primary" size="tall" icon={Cloud} onClick={() => setMode("create")}>
            {t("onboarding.createAccount")}
          </Button>
          <Button size="tall" onClick={() => setMode("connect")}>
            {t("hosted.signIn")}
          </Button>
          <LinkButton className="ml-3 font-medium" onClick={() => setMode("invite")}>
            {t("onboarding.join")}
          </LinkButton>
        </fieldset>
        <p className="soft mt-10">{t("advisorBooking.intro")}</p>
        <AdvisorBookingLink />
        <details className="mt-4">
          <summary>
            <ChevronRight className="icon tiny" />
            {t("onboarding.localOptions")}
          </summary>
          <p className="soft mt-1 mb-3">{t("onboarding.folderHint")}</p>
          <Button ref={folderButton} icon={Folder} disabled={busy} onClick={openFolder}>
            {t("onboarding.openFolder")}
          </Button>
        </details>
        {failed && (
          <Notice variant="bad" className="mt-4">
            {t("calm.openError")}
          </Notice>
        )}
      </div>
      {mode && <ConnectWorkspaceDialog mode={mode} onClose={() => setMode(null)} />}
    </main>
  );
}

function Horizon() {
  return (
    <div className={styles.welcomeHorizon}>
      <BoatMark />
      <svg className={styles.welcomeGull} viewBox="0 0 16 8" aria-hidden="true">
        <path d="M1 6.4C2.6 2.5 6.8 2.1 8 6.6 9.2 2.1 13.4 2.5 15 6.4" />
      </svg>
    </div>
  );
}
