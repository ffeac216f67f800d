/*
 * Draws a small, decorative picture of the window in the colours of a given theme, hidden from
 * assistive technology. The theme's variables are resolved into inline styles on the outer box,
 * and the elements inside inherit them.
 */
import { cx } from "@renderer/kit/class-names";
import { cssVarForSyntax, resolveThemeVars } from "@renderer/themes/theme-vars";
import type { ThemeFile } from "@shared/themes/theme-file";
import styles from "./theme-preview.module.css";

/**
 * Each key serves both as the React key and as the name of the syntax colour, so a key may appear
 * only once.
 */
const CODE_SAMPLE = [
  ["keyword", "const "],
  ["variable", "theme "],
  ["operator", "= "],
  ["string", '"oru" '],
  ["comment", "// syntax"],
] as const;
const TYPE_SAMPLE = "Aa";

/** A miniature of the window. The theme's variables are set on its box, so nothing outside it changes. */
export function ThemePreview({ theme, detail }: { theme: ThemeFile; detail?: boolean }) {
  return (
    <div aria-hidden className={cx(styles.miniature, detail && styles.large)} style={resolveThemeVars(theme)}>
      <div className={styles.side}>
        <i />
        <i />
        <i />
        <i />
      </div>
      <div className={styles.chat}>
        <i />
        <i />
        <code>
          {CODE_SAMPLE.map(([key, text]) => (
            <span key={key} data-text={text} style={{ color: `var(${cssVarForSyntax(key)})` }} />
          ))}
        </code>
        <p className={styles.status}>
          <i />
          <i />
          <i />
          <b data-text={TYPE_SAMPLE} />
        </p>
      </div>
    </div>
  );
}
