import { TextArea } from "@renderer/kit/field";
import type { ZolModel } from "@shared/records/zol-model";
import { type BriefState, withNewerTexts } from "./brief-states";
import { isCorrectable, OperationDialog } from "./operation-dialog";
import { sendOperation } from "./send-operation";
import { latestState, useBasis } from "./use-basis";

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

  async function save(requestId: string) {
    const reply = await sendOperation(workspaceId, basis, {
      requestId,
      action: "save",
      values: () => ({ sections: sections.map(({ label, text }) => ({ label, text })) }),
    });
    if (reply.ok || !isCorrectable(reply)) return reply;
    // The service calls the texts invalid, too, when an owner has changed the headings that they stand under.
    const latest = await latestState(workspaceId, basis);
    return latest && latest !== basis ? { ...reply, error: "conflict" } : reply;
  }

  return (
    <OperationDialog
      workspaceId={workspaceId}
      title={title}
      hint={hint}
      renew={renew}
      close={close}
      save={save}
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
