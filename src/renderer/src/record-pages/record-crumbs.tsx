import { openWorkspaceSection } from "@renderer/content/guarded-navigation";
import { CrumbSteps } from "@renderer/kit/crumbs";
import { createPortal } from "react-dom";
import type { RecordPageProps, RecordSubject } from "./record-subject";

/** The section that lists records like this one. */
function collectionOf({ kind, entity }: RecordSubject) {
  if (kind === "trip") return "trips";
  if (kind === "client") return "clients";
  return entity.key === "file" ? "files" : "collection";
}

/** The record's steps in the crumbs of the window. */
export function RecordCrumbs({
  workspaceId,
  name,
  subject,
  title,
  open,
  root,
}: RecordPageProps & { root: HTMLElement }) {
  const { entity, trip, record } = subject;
  function openParent() {
    if (trip) return open(trip.reference, "bookings", record.reference.recordId);
    const section = collectionOf(subject);
    const entityKey = section === "collection" ? entity.key : undefined;
    void openWorkspaceSection(workspaceId, name, section, entityKey);
  }
  return createPortal(
    <CrumbSteps trail={[{ key: "parent", name: entity.plural, onOpen: openParent }]} current={title} />,
    root,
  );
}
