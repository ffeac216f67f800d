/*
 * Gives the sections of the review rail a common frame with a heading and an optional count.
 */
import { Badge } from "@renderer/kit/badge";
import type { ReactNode } from "react";
import styles from "./review-rail.module.css";

interface ReviewSectionProps {
  heading: string;
  /**
   * Zero still gets a badge; only undefined leaves it out.
   */
  count?: number;
  children: ReactNode;
}

export function ReviewSection({ heading, count, children }: ReviewSectionProps) {
  return (
    <section className={styles.reviewSection}>
      <h3>
        {heading} {count !== undefined && <Badge>{count}</Badge>}
      </h3>
      {children}
    </section>
  );
}
