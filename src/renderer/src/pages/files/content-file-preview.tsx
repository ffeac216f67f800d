import { NotBuiltDialog } from "@renderer/kit/not-built";
import type { ContentItem } from "@shared/content/types";

interface ContentFilePreviewProps {
  workspaceId: string;
  item: ContentItem;
  onClose(): void;
}

/** Stands in for the preview of a stored file. */
export function ContentFilePreview({ item, onClose }: ContentFilePreviewProps) {
  return <NotBuiltDialog unbuilt="file-preview" name={item.name} onClose={onClose} />;
}
