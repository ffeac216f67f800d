/*
 * Renames a workspace in one of two ways that share a form: a local one through the store, a
 * hosted one through the service. The hosted way keeps the form locked until a connection has been
 * read and its policy allows a rename. It sends the name that it started from with the new one,
 * and puts the accepted name into the store before it closes. After a failure both stay open with
 * what was typed.
 */
import { Field } from "@renderer/kit/field";
import { FormDialog } from "@renderer/kit/form-dialog";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { useAppStore } from "@renderer/store/app-store";
import { useCall } from "@renderer/util/use-call";
import type { WorkspaceRename } from "@shared/hosted/hosted-requests";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import type { TextKey, Translate } from "@shared/i18n/translate";
import {
  isHostedWorkspace,
  MAX_WORKSPACE_NAME_LENGTH,
  type WorkspaceRecord,
} from "@shared/workspaces/workspace";
import { useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import { hostedErrorLabel } from "./hosted-error-label";
import { adoptHostedName, useHostedConnection } from "./use-hosted-connection";

interface WorkspaceRenameDialogProps {
  workspace: WorkspaceRecord;
  onClose(): void;
}

export function WorkspaceRenameDialog(props: WorkspaceRenameDialogProps) {
  return isHostedWorkspace(props.workspace) ? <HostedRename {...props} /> : <LocalRename {...props} />;
}

function LocalRename({ workspace, onClose }: WorkspaceRenameDialogProps) {
  const { t } = useTranslation();
  const [name, setName] = useState(workspace.name);
  const { busy, error, call } = useCall();

  async function save() {
    const reply = await call(async () => {
      const saved = await useAppStore.getState().renameWorkspace(workspace.id, name.trim());
      // The store's answer is put in the form of a reply, which `call` works with. The code itself
      // is never shown: the form has one fixed text for every failure here.
      return saved ? { ok: true, value: null } : { ok: false, error: "local" };
    });
    if (reply?.ok) onClose();
  }

  return (
    <RenameForm
      line={t("workspaceRename.description")}
      name={name}
      busy={busy}
      failure={error && t("workspaceRename.error")}
      onChange={setName}
      onSave={save}
      onClose={onClose}
    />
  );
}

/** Why the hosted name can't be changed. */
function refusalOf(connection: HostedConnection | null): TextKey | null {
  // Without a connection the current hosted name isn't known, so nothing may be typed over it yet.
  if (!connection) return "workspaceRename.checking";
  switch (connection.renamePolicy) {
    case "allowed":
      return null;
    case "reauthorize":
      return "workspaceRename.reauthorize";
    case "forbidden":
      return "workspaceRename.forbidden";
    // A policy that isn't among the cases above locks the form instead of letting the rename
    // through.
    default:
      return "hosted.serverUpdateRequired";
  }
}

function failureText(code: string, t: Translate): string {
  // Offline leaves open whether the rename arrived, so this text must not call it refused.
  if (code === "offline") return t("workspaceRename.uncertain");
  return code === "rename-conflict" ? t("workspaceRename.conflict") : hostedErrorLabel(code, t);
}

function HostedRename({ workspace, onClose }: WorkspaceRenameDialogProps) {
  const { t } = useTranslation();
  const { connection } = useHostedConnection(workspace.id);
  const [name, setName] = useState(workspace.name);
  /** The name that the user saw when they began to type. */
  const [expectedName, setExpectedName] = useState<string>();
  const lastRename = useRef<WorkspaceRename>(undefined);
  const { busy, error, call } = useCall();
  const refusal = refusalOf(connection);

  // Runs while rendering, and only for the first connection. Later reads leave both values alone,
  // so typing isn't overwritten. If the name was "Alpha" then and becomes "Beta" elsewhere, saving
  // "Gamma" still sends "Alpha" as `expectedName`.
  if (connection && expectedName === undefined) {
    setExpectedName(connection.workspaceName);
    setName(connection.workspaceName);
  }

  async function save() {
    if (expectedName === undefined) return;
    const wanted = { name: name.trim(), expectedName };
    // A save of which nobody knows whether it arrived is sent again as the same one.
    if (lastRename.current?.name !== wanted.name) {
      // Saving "Team" twice sends the same `requestId` twice, while "Crew" after "Team" gets a new
      // one. Both names are trimmed, so an added space at the end doesn't make a new request.
      lastRename.current = { ...wanted, requestId: crypto.randomUUID() };
    }
    const rename = lastRename.current;
    const reply = await call(() => oruDesktop.hosted.rename(workspace.id, rename));
    if (!reply?.ok) return;
    // Takes the name from the service's reply, not from the field, so the store needn't wait for
    // the next read of the connection.
    adoptHostedName(workspace.id, reply.value);
    onClose();
  }

  return (
    <RenameForm
      line={t("workspaceRename.sharedDescription")}
      refusal={refusal && t(refusal)}
      name={name}
      busy={busy}
      failure={error && failureText(error, t)}
      outdated={error === "rename-conflict"}
      onChange={setName}
      onSave={save}
      onClose={onClose}
    />
  );
}

interface RenameFormProps {
  line: string;
  /** Locks the field and says why. */
  refusal?: string | null;
  name: string;
  busy: boolean;
  failure: string | null;
  /** The name it started from no longer holds, so that only a new dialog can save. */
  outdated?: boolean;
  onChange(name: string): void;
  onSave(): void;
  onClose(): void;
}

/**
 * `rest` hands `line` and `onClose` on to the dialog as they are.
 */
function RenameForm({ refusal, name, busy, failure, outdated, onChange, onSave, ...rest }: RenameFormProps) {
  const { t } = useTranslation();
  // A refusal counts as busy here because the field is disabled for as long as it lasts.
  const field = useFocusAfterBusy<HTMLInputElement>(busy || !!refusal);
  return (
    <FormDialog
      title={t("workspaceRename.title")}
      submitLabel={t("common.save")}
      busy={busy}
      locked={busy}
      invalid={!!refusal || outdated || name.trim() === ""}
      failure={failure}
      onSubmit={onSave}
      {...rest}
    >
      <Field
        ref={field}
        label={t("configuration.workspaceName")}
        maxLength={MAX_WORKSPACE_NAME_LENGTH}
        disabled={!!refusal}
        value={name}
        onChange={(event) => onChange(event.target.value)}
        onFocus={(event) => event.target.select()}
        data-autofocus
      />
      {refusal && (
        <p role="status" className="quiet -mt-2">
          {refusal}
        </p>
      )}
    </FormDialog>
  );
}
