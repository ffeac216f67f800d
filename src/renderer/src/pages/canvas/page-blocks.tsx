import { Disclosure } from "@renderer/kit/disclosure";
import { NotBuilt } from "@renderer/kit/not-built";
import type { BuiltInBlock } from "@shared/content/content-model";
import { pageFiles } from "@shared/content/page-files";
import type { ContentPage, ContentSnapshot } from "@shared/content/types";
import { useTranslation } from "react-i18next";
import { BLOCK_TEXTS } from "./block-texts";

function fileCount(block: BuiltInBlock, snapshot: ContentSnapshot, pageId: string): number | undefined {
  if (block === "page-files") return pageFiles(snapshot, pageId).length;
  if (block !== "documents") return undefined;
  return snapshot.items.filter(({ state, trashed }) => state === "placed" && !trashed).length;
}

interface PageBlocksProps {
  snapshot: ContentSnapshot;
  page: ContentPage;
  embedded: boolean;
}

/** The store's own data that the page shows below its writing. */
export function PageBlocks({ snapshot, page, embedded }: PageBlocksProps) {
  const { t } = useTranslation();
  const hidden: BuiltInBlock[] = embedded ? ["brief", "documents", "page-files"] : ["brief"];
  return page.blocks
    .filter((block) => !hidden.includes(block))
    .map((block) => {
      const name = t(BLOCK_TEXTS[block]);
      return (
        <Disclosure key={block} title={name} count={fileCount(block, snapshot, page.id)}>
          <NotBuilt unbuilt="page-blocks" name={name} />
        </Disclosure>
      );
    });
}
