/*
 * Building blocks that the report's sections share: a titled section, a labelled row and the map
 * from a tone to its text class. A row without a tone counts as `plain`, which has no class and so
 * leaves the text's look to its surroundings.
 */
import { cx } from "@renderer/kit/class-names";
import { Fact } from "@renderer/kit/facts";
import { type ReactNode, useId } from "react";
import styles from "./report.module.css";

export const TONE_TEXT = { ok: "good", warn: "warn", fail: "bad", plain: undefined };

export function DiagSection({ title, children }: { title: string; children: ReactNode }) {
  // Gives every section its own id, so that several on one page are each named by their own
  // heading.
  const titleId = useId();
  return (
    <section className={styles.section} aria-labelledby={titleId}>
      <h2 id={titleId} className="caption">
        {title}
      </h2>
      {children}
    </section>
  );
}

interface DiagRowProps {
  label: string;
  value: string | number;
  tone?: keyof typeof TONE_TEXT;
  mono?: boolean;
}

/** Inside `Facts`. */
export function DiagRow({ label, value, tone = "plain", mono }: DiagRowProps) {
  return (
    <Fact label={label}>
      <span className={cx(TONE_TEXT[tone], mono && "code")}>{value}</span>
    </Fact>
  );
}
