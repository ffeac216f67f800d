/*
 * Shows the two ways a workspace connects to its records: the hosted panel first, then the local
 * connection inside a disclosure. The local part does not read the model itself but takes the live
 * read from its props. Connecting or disconnecting goes through the desktop bridge, and a
 * successful reply triggers a refresh of that read, which then changes the badge, the facts and
 * the buttons.
 */
import { HostedConnectionPanel } from "@renderer/hosted/hosted-connection-panel";
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Fact, Facts } from "@renderer/kit/facts";
import { Head } from "@renderer/kit/head";
import { Notice } from "@renderer/kit/notice";
import { Toolbar } from "@renderer/kit/toolbar";
import { connectionLabel } from "@renderer/records/connection-label";
import { useCall } from "@renderer/util/use-call";
import { Database } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { CategoryProps } from "./categories";

export function ConnectionSettings(category: CategoryProps) {
  const { t } = useTranslation();
  return (
    <div className="grid gap-6">
      <HostedConnectionPanel workspaceId={category.workspaceId} />
      <Disclosure title={t("hosted.localConnection")}>
        <LocalConnection {...category} />
      </Disclosure>
      <p className="small quiet">{t("workspaceHub.authorityBoundary")}</p>
    </div>
  );
}

/** A record service on this machine, reached with a credential file. */
function LocalConnection({ workspaceId, state }: CategoryProps) {
  const { t } = useTranslation();
  // The model and the error are separate: a model can still be there while the read reports an
  // error, and then the badge loses its "good" look although the facts and the disconnect button
  // stay.
  const { value: model, error, refresh } = state;
  const { busy, error: failure, call } = useCall();

  // Both buttons share this path, so one busy flag disables them together and one failure notice
  // serves both.
  const change = (action: "connect" | "disconnect") =>
    call(async () => {
      const reply = await oruDesktop.zol[action](workspaceId);
      // The view follows the live read, not the reply, so without this refresh it would go on
      // showing the state from before the call. A reply that is not ok skips it and is handed to
      // the call helper as it is.
      if (reply.ok) await refresh();
      return reply;
    });

  // The details start open without a model and closed with one. Since defaultOpen counts at mount,
  // the key turns from "false" to "true" when a model arrives and remounts the disclosure, which
  // folds it after connecting and unfolds it after disconnecting.
  return (
    <div className="grid gap-3 pt-2">
      <Head
        of="group"
        lead={<Database className="icon" />}
        title={t("workspaceHub.connection")}
        line={model ? t("workspaceHub.connectedModel", { model: model.label }) : t("zol.connectionHelp")}
        className="mb-0"
      >
        <Badge variant={model && !error ? "good" : undefined}>
          {connectionLabel(error, model !== null, t)}
        </Badge>
      </Head>
      {failure && (
        <Notice variant="bad" slim>
          {t("workspaceHub.connectionError")}
        </Notice>
      )}
      <Disclosure
        key={String(model !== null)}
        title={t("workspaceHub.connectionDetails")}
        variant="plain"
        defaultOpen={model === null}
      >
        {model && (
          <Facts className="mb-3">
            <Fact label={t("workspaceHub.authority")}>{model.authorityId}</Fact>
            <Fact label={t("workspaceHub.model")}>{model.label}</Fact>
          </Facts>
        )}
        <Toolbar>
          <Button variant={model ? undefined : "primary"} disabled={busy} onClick={() => change("connect")}>
            {t(model ? "workspaceHub.replaceConnection" : "zol.connect")}
          </Button>
          {model && (
            <Button disabled={busy} onClick={() => change("disconnect")}>
              {t("zol.disconnect")}
            </Button>
          )}
        </Toolbar>
      </Disclosure>
    </div>
  );
}
