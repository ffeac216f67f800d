import { fileCategoryLabel } from "@renderer/intake/file-category-label";
import { EmptyState } from "@renderer/kit/empty-state";
import { Item, Items } from "@renderer/kit/item";
import { File } from "lucide-react";
import { useDeferredValue } from "react";
import { useTranslation } from "react-i18next";
import type { PrivateFile } from "./use-intake-files";

/** Enough to fill a tall window. The others are drawn right after it has been painted. */
const FIRST_ROWS = 25;

interface PrivateFilesProps {
  files: PrivateFile[];
  emptyText: string;
  onOpen(file: PrivateFile): void;
}

/** The files that nobody else sees. */
export function PrivateFiles({ files, emptyText, onOpen }: PrivateFilesProps) {
  const { t } = useTranslation();
  // There can be thousands, and the user goes on typing.
  const drawn = useDeferredValue(files, files.slice(0, FIRST_ROWS));
  return (
    <>
      {drawn.length === 0 && <EmptyState icon={File}>{emptyText}</EmptyState>}
      <Items>
        {drawn.map((file) => (
          <Item
            key={file.id}
            icon={File}
            title={file.name}
            beside={
              <span className="small quiet ml-auto flex-none">{fileCategoryLabel(file.category, t)}</span>
            }
            onOpen={() => onOpen(file)}
          >
            {file.place && <span className="small quiet cut">{file.place}</span>}
          </Item>
        ))}
      </Items>
    </>
  );
}
