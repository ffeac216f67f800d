import { TextArea } from "@renderer/kit/field";
import type { ZolModel } from "@shared/records/zol-model";
import { type BriefState, withNewerTexts } from "./brief-states";
import { OperationDialog } from "./operation-dialog";
import { sendOperation } from "./send-operation";
import { useBasis } from "./use-basis";

const MAX_TEXT_LENGTH = 20_000;

interface BriefEditorProps {
  workspaceId: string;
  model: ZolModel;
  /** The brief as it was when the editor opened. */
  initial: BriefState;
  title: string;
  /** Who can read it. */
  hint: string;
  close(): void;
}

/** Writes the texts of a brief; its sections stay as they are. */
export function BriefEditor({ workspaceId, model, initial, title, hint, close }: BriefEditorProps) {
  const {
    basis,
    renew,
    fields: sections,
    setFields: setSections,
  } = useBasis(workspaceId, initial, {
    model,
    fieldsOf: ({ data }) => data.sections,
    merge: withNewerTexts,
  });
  return (
    <OperationDialog
      title={title}
      hint={hint}
      renew={renew}
      close={close}
      save={(requestId) =>
        sendOperation(workspaceId, basis, {
          requestId,
          action: "save",
          values: () => ({ sections: sections.map(({ label, text }) => ({ label, text })) }),
        })
      }
    >
      {sections.map(({ label, text }, index) => (
        <TextArea
          key={index}
          label={label}
          span="full"
          rows={4}
          maxLength={MAX_TEXT_LENGTH}
          value={text}
          onChange={({ target }) => setSections(sections.with(index, { label, text: target.value }))}
        />
      ))}
    </OperationDialog>
  );
}
