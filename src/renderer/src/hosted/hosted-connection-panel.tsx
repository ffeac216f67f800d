/*
 * Shows which hosted workspace a workspace is connected to and offers what can be done about it:
 * sign in, switch accounts, disconnect, resume interrupted saves and move local content. The outer
 * panel reads the connection and waits for a first answer before it shows anything as local. The
 * inner part combines that connection with the list of interrupted saves and the connection
 * actions, which receive the refresh functions of both. The personal space signs in right here,
 * while any other workspace goes through the dialog.
 */
import { Badge } from "@renderer/kit/badge";
import { Button } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { dialogOnDemand } from "@renderer/kit/on-demand";
import { Toolbar } from "@renderer/kit/toolbar";
import { Waiting } from "@renderer/kit/waiting";
import { useLiveRead } from "@renderer/util/use-live-read";
import { PERSONAL_CONTENT_WORKSPACE_ID } from "@shared/content/content-model";
import { hostedIdentity } from "@shared/hosted/hosted-identity";
import type { HostedAvailability, HostedConnection } from "@shared/hosted/hosted-workspace";
import { Cloud, RefreshCw } from "lucide-react";
import { type ComponentProps, useState } from "react";
import { useTranslation } from "react-i18next";
import { BrowserSignIn } from "./browser-sign-in";
import { confirmConnecting } from "./confirm-connecting";
import { hostedErrorLabel } from "./hosted-error-label";
import { HostedMigration } from "./hosted-migration";
import { InterruptedSaves } from "./interrupted-saves";
import { ServerDetails } from "./server-details";
import { SignInAgain } from "./sign-in-again";
import { useConnectionActions } from "./use-connection-actions";
import { hostedLabel, useHostedConnection } from "./use-hosted-connection";
import { useServiceOrigin } from "./use-service-origin";

/**
 * The dynamic import runs when this loader is called, so the panel can show without the dialog's
 * module.
 */
const ConnectWorkspaceDialog = dialogOnDemand(
  async () => (await import("./connect-workspace-dialog")).ConnectWorkspaceDialog,
);

/**
 * As a `Record` over the availability type, this fails to compile when a new state has no entry.
 * `undefined` leaves the badge without a variant.
 */
const BADGES: Record<HostedAvailability, ComponentProps<typeof Badge>["variant"]> = {
  connected: "good",
  offline: "warn",
  "sign-in-again": "warn",
  "access-removed": "bad",
  "access-denied": "bad",
  disconnected: undefined,
};

/** The hosted workspace that a workspace, or the personal space, stands for, and everything about that bond. */
export function HostedConnectionPanel({ workspaceId }: { workspaceId: string }) {
  const { t } = useTranslation();
  const { connection, loading, refresh } = useHostedConnection(workspaceId);
  // The first answer can take as long as the service does; until then it isn't known to be a local workspace.
  const [known, setKnown] = useState(false);
  // Setting state while rendering makes React render again at once, and the `!known` check keeps
  // that from looping. Nothing sets it back to false, so a later refresh doesn't replace the
  // controls with the waiting text and lose a typed origin or an open dialog.
  if (!known && !loading) setKnown(true);

  return (
    <section className="grid gap-4" aria-label={t("hosted.title")}>
      {known || connection ? (
        <ConnectionState workspaceId={workspaceId} connection={connection} refresh={refresh} />
      ) : (
        <Waiting>{t("common.loading")}</Waiting>
      )}
    </section>
  );
}

/** The writes that got no answer, of the account that is signed in. */
function useInterruptedSaves(workspaceId: string, connection: HostedConnection | null) {
  // Without a connection both ids are undefined, which `JSON.stringify` writes as null: the key
  // for "w1" is then `["w1",null,null]`. Another account or hosted workspace gives another key, so
  // the saves of one aren't read under the key of another.
  const { accountId, workspaceId: hostedId } = connection?.binding ?? {};
  const { value, refresh } = useLiveRead({
    key: JSON.stringify([workspaceId, accountId, hostedId]),
    // A workspace without a connection gets an empty list without a call to the bridge.
    read: async () => (connection ? oruDesktop.hosted.pending(workspaceId) : { ok: true, value: [] }),
    // No event reports a change in these saves. They are read again through `reload`, which the
    // connection actions receive.
    subscribe: () => () => {},
    keepsValue: () => false,
  });
  // Until there is a value the list is empty, which keeps the whole section hidden.
  return { saves: value ?? [], reload: refresh };
}

interface ConnectionStateProps {
  workspaceId: string;
  connection: HostedConnection | null;
  refresh(): Promise<void>;
}

/**
 * `HostedMigration` is keyed by the hosted identity, so a reviewed inventory and its selection are
 * dropped once the connection leads to another one. They are kept when only the availability
 * changes from "connected" to "offline".
 */
function ConnectionState({ workspaceId, connection, refresh }: ConnectionStateProps) {
  const { t } = useTranslation();
  const serviceOrigin = useServiceOrigin();
  // Undefined until the user types, so that the service's origin shows through even if it arrives
  // late. An emptied field counts as typed, because `??` falls back only on null and undefined.
  const [typedOrigin, setTypedOrigin] = useState<string>();
  const origin = typedOrigin ?? serviceOrigin;
  const [connecting, setConnecting] = useState(false);
  const { saves, reload } = useInterruptedSaves(workspaceId, connection);
  const { busy, error, authorization, signIn, resume, disconnect } = useConnectionActions(
    workspaceId,
    refresh,
    reload,
  );
  // A sign-in lasts as long as its authorization is pending, even while no call is running.
  // Sign-in buttons and server details stay disabled throughout, so a second sign-in can't start
  // beside the first.
  const signingIn = busy || authorization !== null;
  const connected = connection?.availability === "connected";
  const account = connection?.accountEmail ?? connection?.accountLabel;

  async function connectHere() {
    // The question comes before the sign-in, so a user who declines has changed nothing.
    if (await confirmConnecting(workspaceId)) await signIn(origin);
  }

  // Only the personal space takes `connectHere` from this button, with its question about replaced
  // content and the origin shown here. The server details call `connectHere` for any workspace.
  function startSignIn() {
    if (workspaceId === PERSONAL_CONTENT_WORKSPACE_ID) void connectHere();
    else setConnecting(true);
  }

  return (
    <>
      <Head lead={<Cloud className="icon" />} title={t("hosted.title")} className="mb-0">
        {!authorization && (
          <Badge role="status" variant={connection ? BADGES[connection.availability] : undefined}>
            {connection ? hostedLabel(connection, t) : t("hosted.local")}
          </Badge>
        )}
      </Head>
      {connection ? (
        <div>
          <p className="strong">{connection.workspaceName}</p>
          <p className="quiet">{account ? t("hosted.account", { account }) : t("hosted.accountConnected")}</p>
        </div>
      ) : (
        <p className="soft">{t("hosted.intro")}</p>
      )}
      <Toolbar>
        <SignInAgain
          connection={connection}
          variant="primary"
          disabled={signingIn}
          onOther={() => signIn(connection?.binding.origin ?? origin)}
        >
          <Button variant={connection ? undefined : "primary"} disabled={signingIn} onClick={startSignIn}>
            {t(connection ? "hosted.switchAccount" : "hosted.signIn")}
          </Button>
        </SignInAgain>
        {connection && (
          <>
            <Button disabled={busy || connection.availability === "disconnected"} onClick={disconnect}>
              {t("hosted.disconnect")}
            </Button>
            <IconButton icon={RefreshCw} label={t("hosted.refresh")} disabled={busy} onClick={refresh} />
          </>
        )}
      </Toolbar>
      {authorization && <BrowserSignIn authorization={authorization} />}
      <div>
        <ServerDetails
          binding={connection?.binding}
          origin={origin}
          disabled={signingIn}
          onChange={setTypedOrigin}
          onConnect={connectHere}
        />
        {error && (
          <Notice variant="bad" className="my-3">
            {hostedErrorLabel(error, t, connection)}
          </Notice>
        )}
        {saves.length > 0 && (
          <InterruptedSaves saves={saves} disabled={busy || !connected} onResume={resume} />
        )}
        {(connected || connection?.availability === "offline") && (
          // What the user has chosen outlives a short outage.
          <div hidden={!connected}>
            <HostedMigration
              key={hostedIdentity(connection.binding)}
              workspaceId={workspaceId}
              personal={connection.personal !== undefined}
            />
          </div>
        )}
      </div>
      {connecting && <ConnectWorkspaceDialog mode="connect" onClose={() => setConnecting(false)} />}
    </>
  );
}
