import { useStaleGuard } from "@renderer/util/use-stale-guard";
import type { IntakeItem } from "@shared/intake/intake-batch";
import { useEffect, useState } from "react";

interface ItemPictureProps {
  workspaceId: string;
  batchId: string;
  item: IntakeItem;
}

/** A picture itself, or the first page of a PDF. Give it a key that changes with the document and its type. */
export function ItemPicture({ workspaceId, batchId, item }: ItemPictureProps) {
  const { id: itemId, mime, preview, originalName } = item;
  const [original, setOriginal] = useState<string>();
  const guard = useStaleGuard();
  const isPicture = mime.startsWith("image/");

  useEffect(() => {
    const isLatest = guard.begin();
    if (!isPicture) return;
    void oruDesktop.intake
      .preview(workspaceId, { id: batchId, itemId })
      .then((reply) => {
        if (isLatest() && reply.ok)
          setOriginal(`data:${reply.value.mime};base64,${reply.value.contentBase64}`);
      })
      // Without it, the rest can still be reviewed.
      .catch(() => {});
  }, [workspaceId, batchId, itemId, isPicture, guard]);

  const source = original ?? (preview && `data:image/png;base64,${preview}`);
  if (!source) return null;
  return (
    <img
      className="mt-4 max-w-full rounded-card border border-border bg-white"
      src={source}
      alt={originalName}
    />
  );
}
