import { HostedConnectionPanel } from "@renderer/hosted/hosted-connection-panel";
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Toolbar } from "@renderer/kit/toolbar";
import { useAppStore } from "@renderer/store/app-store";
import type { TFunction } from "i18next";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { moment } from "../times";
import type { Panel } from "./panel";
import { PrivateMailboxes } from "./private-mailboxes";
import { probeReply } from "./section-replies";
import { SourceCard } from "./source-card";

/** Where the messages come from, and what stands in the way. */
export function Connections({ panel }: { panel: Panel }) {
  const { t, i18n } = useTranslation();
  const { data, probe, probing } = useStore(panel.store);
  const checkedAt = moment(probe?.checked_at ?? "", i18n.language);
  return (
    <div className="scroll min-h-0 flex-1">
      <div className="grid max-w-180 gap-4 pt-4 pb-24">
        <p className="soft">{t("commsHome.connectionsHelp")}</p>
        <Toolbar>
          <Button disabled={probing} onClick={() => checkLocalAccess(panel)}>
            {t("commsHome.checkOruAccess")}
          </Button>
          {checkedAt && (
            <span className="small quiet" role="status">
              {t("commsHome.oruAccessChecked", { when: checkedAt })}
            </span>
          )}
        </Toolbar>
        {data.sources?.map((source, index) => (
          <SourceCard key={source.id || index} panel={panel} source={source} />
        ))}
        <PrivateMailboxes panel={panel} />
        <CloudAccess panel={panel} />
      </div>
    </div>
  );
}

async function checkLocalAccess({ store, request }: Panel): Promise<void> {
  store.setState({ probing: true, probe: null });
  const result = await request({ kind: "sourceProbe" }).then(
    (reply) => ({ probe: probeReply.parse(reply) }),
    () => ({ error: (t: TFunction) => t("commsHome.probeFailed") }),
  );
  store.setState({ ...result, probing: false });
}

function CloudAccess({ panel }: { panel: Panel }) {
  const { t } = useTranslation();
  const { mailboxes, isOffline } = useStore(panel.store);
  const { peopleRead, peopleWrite } = mailboxes.access;
  const workspaceId = useAppStore((state) => state.activeWorkspace?.id);
  return (
    <Disclosure title={t("commsHome.cloudAccess")}>
      <div className="grid gap-2">
        {!isOffline && (
          <>
            <p>{t(peopleRead ? "commsHome.peopleReadGranted" : "commsHome.peopleReadMissing")}</p>
            <p>{t(peopleWrite ? "commsHome.peopleWriteGranted" : "commsHome.peopleWriteMissing")}</p>
          </>
        )}
        {workspaceId && <HostedConnectionPanel workspaceId={workspaceId} />}
      </div>
    </Disclosure>
  );
}
