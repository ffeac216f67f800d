import { ProjectStrip } from "./tabs/project-strip";
import { SessionStrip } from "./tabs/session-strip";

/** The top of the technical chat: a tab for each workspace, and below it the active one's open sessions. */
export function WorkspaceTabs() {
  return (
    <>
      <ProjectStrip />
      <SessionStrip />
    </>
  );
}
