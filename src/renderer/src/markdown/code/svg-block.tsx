/*
 * Tells whether a text is one whole SVG drawing, and shows such a text as a picture or as its
 * source. One flag picks the view, and both views and the copy button take the same raw text. A
 * picture that fails sets the flag itself, so the reader ends up at the source.
 */
import { IconButton } from "@renderer/kit/icon-button";
import { Code, Eye } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import styles from "./code.module.css";
import { CodeScroll } from "./code-scroll";
import { CopyButton } from "./copy-button";
import { LineNumberedCode } from "./line-numbered-code";
import { SvgPicture } from "./svg-picture";

function without(text: string, opening: string, closing: string): string {
  // The search starts behind the opening, so "<!-->" does not close itself. A part that never
  // closes leaves the text as it was.
  const end = text.startsWith(opening) ? text.indexOf(closing, opening.length) : -1;
  return end < 0 ? text : text.slice(end + closing.length).trimStart();
}

export function isRenderableSvg(text: string): boolean {
  const whole = text.trim().toLowerCase();
  // One declaration, then one comment, in this order; a second comment makes the answer false.
  const root = without(without(whole, "<?xml", "?>"), "<!--", "-->");
  return /^<svg[\s>]/.test(root) && root.endsWith("</svg>");
}

export function SvgBlock({ raw }: { raw: string }) {
  const { t } = useTranslation();
  // Turning back to the picture after a failure mounts it anew, which is another try.
  const [showsSource, setShowsSource] = useState(false);
  return (
    <div className={styles.codeBox}>
      <div className="flex gap-1 border-chat-column-border border-b p-1">
        <IconButton
          icon={Code}
          size="short"
          label={t("chat.svgBlock.viewSource")}
          aria-pressed={showsSource}
          onClick={() => setShowsSource(true)}
        />
        <IconButton
          icon={Eye}
          size="short"
          label={t("chat.svgBlock.renderSvg")}
          aria-pressed={!showsSource}
          onClick={() => setShowsSource(false)}
        />
        <CopyButton text={raw} className="ml-auto" />
      </div>
      {showsSource ? (
        <CodeScroll className="p-3">
          <LineNumberedCode content={raw} language="svg" />
        </CodeScroll>
      ) : (
        <div className="p-3">
          <SvgPicture
            svg={raw}
            alt={t("chat.svgBlock.renderedSvgAlt")}
            className="mx-auto max-h-[480px] max-w-full"
            onFail={() => setShowsSource(true)}
          />
        </div>
      )}
    </div>
  );
}
