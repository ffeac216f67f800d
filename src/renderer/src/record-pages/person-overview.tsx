import { onDemand } from "@renderer/kit/on-demand";
import { FoldedDetails } from "./record-details";
import type { RecordPageProps } from "./record-subject";

const PersonProfileWidgets = onDemand(
  async () => (await import("@renderer/people/person-profile-widgets")).PersonProfileWidgets,
);

/** The profile of a person. */
export function PersonOverview(page: RecordPageProps) {
  const { workspaceId, subject, offline } = page;
  const { model, record, personLayout } = subject;
  return (
    <div className="parts">
      {personLayout && (
        // Only hidden, since an open form hangs on it.
        <div hidden={offline}>
          <PersonProfileWidgets
            workspaceId={workspaceId}
            model={model}
            record={record}
            presentation={personLayout}
          />
        </div>
      )}
      <FoldedDetails {...page} />
    </div>
  );
}
