import type { FileSearchResult } from "@shared/files/types";
import { File } from "lucide-react";

/** The inside of a list row that stands for a found file. */
export function FileResultLabel({ result }: { result: FileSearchResult }) {
  return (
    <>
      <File className="icon" />
      <span className="option-name cut">{result.name}</span>
      <span className="more cut text-right">{result.relativePath}</span>
    </>
  );
}
