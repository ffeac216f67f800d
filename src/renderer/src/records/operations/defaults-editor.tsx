import { TextArea } from "@renderer/kit/field";
import { useContentNavigation } from "@renderer/navigation/content-navigation";
import type { ZolModel } from "@shared/records/zol-model";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { DefaultsState } from "./brief-states";
import { OperationDialog } from "./operation-dialog";
import { sendOperation } from "./send-operation";
import { useBasis } from "./use-basis";

export const entityLabel = ({ entities }: ZolModel, entityKey: string) =>
  entities.find(({ key }) => key === entityKey)?.label ?? entityKey;

const linesOf = (text: string) =>
  text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter(Boolean);

interface DefaultsEditorProps {
  workspaceId: string;
  model: ZolModel;
  /** The headings as they were when the editor opened. */
  initial: DefaultsState;
  close(): void;
}

export function DefaultsEditor({ workspaceId, model, initial, close }: DefaultsEditorProps) {
  const { t } = useTranslation();
  const { basis, renew, fields, setFields } = useBasis(workspaceId, initial, {
    model,
    fieldsOf: ({ data }) =>
      Object.fromEntries(Object.entries(data.templates).map(([key, headings]) => [key, headings.join("\n")])),
    textsOf: (texts) =>
      Object.fromEntries(
        Object.entries(texts).map(([key, text]) => [entityLabel(model, key), linesOf(text).join(", ")]),
      ),
    longTexts: Object.keys(initial.data.templates),
  });
  const texts = Object.entries(fields);
  const [origin] = useState(() => useContentNavigation.getState().target);

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={t("workspaceOps.defaults")}
      hint={t("workspaceOps.defaultsEditor")}
      renew={renew}
      close={close}
      save={async (requestId) => {
        if (useContentNavigation.getState().target !== origin)
          return { ok: false, error: "disconnected", definitive: false };
        return sendOperation(workspaceId, basis, {
          requestId,
          action: "save",
          values: () => ({
            templates: Object.fromEntries(texts.map(([key, text]) => [key, linesOf(text)])),
          }),
        });
      }}
    >
      {texts.map(([key, text]) => (
        <TextArea
          key={key}
          label={entityLabel(model, key)}
          span="full"
          rows={4}
          required
          value={text}
          onChange={({ target }) => setFields({ ...fields, [key]: target.value })}
        />
      ))}
    </OperationDialog>
  );
}
