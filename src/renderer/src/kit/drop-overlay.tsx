import type { LucideIcon } from "lucide-react";
import { EmptyState } from "./empty-state";

interface DropOverlayProps {
  icon: LucideIcon;
  title: string;
  children?: string;
}

/** Over the whole window, while something is dragged that it would take. */
export function DropOverlay({ icon, title, children }: DropOverlayProps) {
  return (
    <div className="scrim pointer-events-none z-(--z-drop)" role="status" aria-live="polite">
      <EmptyState icon={icon} title={title} className="popover rounded-sheet px-12 shadow-high">
        {children}
      </EmptyState>
    </div>
  );
}
