import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { useRef } from "react";
import { ProjectStrip } from "./tabs/project-strip";
import { SessionStrip } from "./tabs/session-strip";

/** The top of the technical chat: a tab for each workspace, and below it the active one's open sessions. */
export function WorkspaceTabs() {
  const tabs = useRef<HTMLDivElement>(null);
  useKeptFocus(tabs, () => tabs.current?.querySelector<HTMLElement>("[data-tab][aria-current]"));
  return (
    <div ref={tabs} className="contents">
      <ProjectStrip />
      <SessionStrip />
    </div>
  );
}
