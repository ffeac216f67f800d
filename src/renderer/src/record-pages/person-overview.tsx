import { NotBuilt } from "@renderer/kit/not-built";
import { FoldedDetails } from "./record-details";
import type { RecordPageProps } from "./record-experience";

/** The profile of a person. */
export function PersonOverview(page: RecordPageProps) {
  return (
    <>
      {!page.offline && <NotBuilt unbuilt="page-widgets" name={page.title} />}
      <FoldedDetails {...page} />
    </>
  );
}
