import { TriangleAlert } from "lucide-react";
import type { ReactNode } from "react";

/** A warning inside a card or a form. */
export function WarningLine({ children }: { children: ReactNode }) {
  return (
    <p className="lineup warn items-start">
      <TriangleAlert className="icon mt-0.5" />
      <span className="min-w-0 wrap-anywhere">{children}</span>
    </p>
  );
}
