import { NotBuiltPanel } from "@renderer/kit/not-built";
import { useAppStore } from "@renderer/store/app-store";

export function ImageViewer() {
  const name = useAppStore((state) => state.previewTarget?.name ?? "");
  const setPreviewTarget = useAppStore((state) => state.setPreviewTarget);
  return <NotBuiltPanel unbuilt="image-viewer" name={name} onClose={() => setPreviewTarget(null)} />;
}
