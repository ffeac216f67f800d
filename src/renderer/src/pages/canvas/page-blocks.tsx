/*
 * Renders the built-in blocks of a page, such as file lists, bookings and status, in the order the
 * page keeps them. PageBlocks settles which blocks appear, adding a file view where files would
 * otherwise go unseen, and PageBlock draws each one. A block that counts files and finds none
 * shrinks to a heading with a button for adding one; the others open in a disclosure.
 */
import { launchIntake } from "@renderer/intake/launch-intake";
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { FaultGuard } from "@renderer/kit/fault-guard";
import { Head } from "@renderer/kit/head";
import type { BuiltInBlock } from "@shared/content/content-model";
import { filesOn, pageFiles } from "@shared/content/page-files";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { useTranslation } from "react-i18next";
import { Bookings } from "../blocks/bookings";
import { StatusWidget } from "../blocks/status-widget";
import { DocumentList } from "../files/document-list";
import type { ContentProps } from "../snapshot-store";
import { BLOCK_TEXTS } from "./block-texts";

/**
 * Undefined means that the block has no count, which is not the same as zero: only zero leads to
 * the empty heading in PageBlock.
 */
function fileCount(block: BuiltInBlock, snapshot: ContentSnapshot, pageId: string): number | undefined {
  if (block === "page-files") return pageFiles(snapshot, pageId).length;
  if (block !== "documents") return undefined;
  return snapshot.items.filter(({ state, trashed }) => state === "placed" && !trashed).length;
}

interface PageBlocksProps extends ContentProps {
  page: ContentPage;
  embedded: boolean;
  /** Nothing can be added now. */
  disabled: boolean;
}

/**
 * Either of these counts as a view of the files, so the page-files block is not added beside a
 * chosen "documents".
 */
const FILE_BLOCKS: BuiltInBlock[] = ["documents", "page-files"];

/** The store's own data that the page shows below its writing. */
export function PageBlocks(props: PageBlocksProps) {
  const { page, snapshot, embedded } = props;
  // The brief is never drawn here, and an embedded page leaves out its file lists as well.
  const hidden: BuiltInBlock[] = embedded ? ["brief", ...FILE_BLOCKS] : ["brief"];
  // What was filed on the page is there to be found, also where nobody has chosen a view of it.
  const hasFiles = filesOn(snapshot.items, new Set([page.id])).length > 0;
  const lacksView = hasFiles && !page.blocks.some((block) => FILE_BLOCKS.includes(block));
  // With a file on the page, ["status"] becomes ["status", "page-files"]. The page's own list
  // stays untouched, so the extra view is not saved with it. On an embedded page the filter below
  // takes it out again.
  const blocks: BuiltInBlock[] = lacksView ? [...page.blocks, "page-files"] : page.blocks;
  return blocks
    .filter((block) => !hidden.includes(block))
    .map((block) => <PageBlock key={block} block={block} {...props} />);
}

function PageBlock({ block, page, disabled, ...content }: PageBlocksProps & { block: BuiltInBlock }) {
  const { t } = useTranslation();
  const { snapshot, canWrite } = content;
  const title = t(BLOCK_TEXTS[block]);
  const count = fileCount(block, snapshot, page.id);
  // Compared strictly, so that bookings and status, whose count is undefined, go on to the
  // disclosure.
  if (count === 0) {
    return (
      <Head className="mt-6" title={title}>
        {canWrite && (
          <Button
            size="short"
            disabled={disabled}
            onClick={() => launchIntake(snapshot.workspaceId, page.id)}
          >
            {t("workspacePages.addFile")}
          </Button>
        )}
      </Head>
    );
  }
  // These two carry a note that marks their content as a sample.
  const isSample = block === "bookings" || block === "status";
  return (
    <Disclosure title={title} count={count} note={isSample ? t("workspacePages.sample") : undefined}>
      <FaultGuard>
        {block === "documents" && <DocumentList {...content} />}
        {block === "page-files" && <DocumentList {...content} pageId={page.id} />}
        {block === "bookings" && <Bookings {...content} />}
        {block === "status" && <StatusWidget {...content} />}
      </FaultGuard>
    </Disclosure>
  );
}
