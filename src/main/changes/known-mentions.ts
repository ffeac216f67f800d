/*
 * Picks out of the pages' documents the references whose addresses a new text holds, and pairs
 * each with the names it may go by. Only those under the "zol" authority need a read, since their
 * names come from the record's current title. The rest go out with no names.
 */
import { readableTitle } from "@shared/content/readable-title";
import { blockInline, flattenBlocks } from "@shared/content/reference-blocks";
import type { ContentPage } from "@shared/content/types";
import {
  referenceURL,
  type ShownReference,
  shownInline,
  zolRecordReference,
} from "@shared/content/workspace-references";
import { mapWithConcurrency } from "@shared/util/concurrency";
import type { KnownMention } from "./blocks/page-mentions";
import type { ChangeScope, ChangeServices } from "./change-scope";

const READS_AT_ONCE = 4;

/** Those of the workspace's pages that a new text has the addresses of, as whoever made it has read them there. */
export async function knownMentions(
  { records }: Pick<ChangeServices, "records">,
  { workspaceId, during }: ChangeScope,
  body: string,
  pages: ContentPage[],
): Promise<KnownMention[]> {
  if (!body.includes("(oru-content://")) return [];
  const mentions = new Map<string, ShownReference>();
  for (const item of pages.flatMap(({ document }) => flattenBlocks(document ?? []).flatMap(blockInline))) {
    const address = item.type === "reference" && referenceURL(item.props);
    // The closing bracket keeps an address from matching where it only begins a longer one. Keyed
    // by address, repeated references give one mention, with the label of the last.
    if (address && body.includes(`(${address})`)) mentions.set(address, item.props);
  }
  return mapWithConcurrency([...mentions.values()], READS_AT_ONCE, async (props) => {
    const mention = shownInline(props, props.label);
    if (props.authority !== "zol") return { mention, names: [] };
    const reference = zolRecordReference(props);
    // A failed read counts as an empty title, so one record can't fail the whole list.
    const title = await during(records.record(workspaceId, reference)).then(
      ({ record }) => record.title,
      () => "",
    );
    return { mention, names: [title, readableTitle(title, reference.recordId)] };
  });
}
