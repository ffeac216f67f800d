import { Badge } from "@renderer/kit/badge";
import type { ReactNode } from "react";

interface ReviewSectionProps {
  heading: string;
  count?: number;
  children: ReactNode;
}

export function ReviewSection({ heading, count, children }: ReviewSectionProps) {
  return (
    <section className="review-section">
      <h3>
        {heading} {count !== undefined && <Badge>{count}</Badge>}
      </h3>
      {children}
    </section>
  );
}
