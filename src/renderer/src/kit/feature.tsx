import type { LucideIcon } from "lucide-react";

interface FeatureProps {
  icon: LucideIcon;
  title: string;
  line?: string;
  /** What pressing it does, in words. */
  action?: string;
  onOpen(): void;
}

/** A card that leads to a part of the workspace. */
export function Feature({ icon: Icon, title, line, action, onOpen }: FeatureProps) {
  return (
    <button type="button" className="card flex flex-col items-start" onClick={onOpen}>
      <Icon className="icon mb-2 text-dim" />
      <strong className="read strong wrap-anywhere">{title}</strong>
      {line && <span className="quiet">{line}</span>}
      {action && <span className="link mt-auto pt-3 font-medium">{action}</span>}
    </button>
  );
}
