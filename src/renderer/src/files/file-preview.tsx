import { NotBuiltPanel } from "@renderer/kit/not-built";
import { useAppStore } from "@renderer/store/app-store";

export function FilePreview() {
  const name = useAppStore((state) => state.previewTarget?.name ?? "");
  const setPreviewTarget = useAppStore((state) => state.setPreviewTarget);
  return <NotBuiltPanel unbuilt="file-preview" name={name} onClose={() => setPreviewTarget(null)} />;
}
