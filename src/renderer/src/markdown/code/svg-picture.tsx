import { cx } from "@renderer/kit/class-names";
import { type CSSProperties, useEffect, useEffectEvent, useLayoutEffect, useState } from "react";

/** A frame that has nothing to show by then is given up. */
const FRAME_PATIENCE_MS = 10_000;

/** Longer ones can take long to check. */
const MAX_CHECKED_CHARS = 20_000;

/** The start of a drawing, unless that names its namespace. */
const PLAIN_START =
  /^\s*(?:<\?xml[^>]*>\s*)?(?:<!--.*?-->\s*)?<svg(?=[\s>])(?!(?:"[^"]*"|'[^']*'|[^"'>])*\sxmlns\s*=)/s;

interface SvgPictureProps {
  svg: string;
  alt: string;
  className: string;
  /** It can't be drawn, or not in good time. */
  onFail(): void;
}

/** As an image would lay it out: without a width of its own, a drawing takes what there is. */
function sizeOf(svg: string): CSSProperties {
  const root = /<(?:\w+:)?svg\b[^>]*>/i.exec(svg)?.[0] ?? "";
  const attribute = (name: string) =>
    new RegExp(`\\s${name}\\s*=\\s*["']([^"']*)`).exec(root)?.[1]?.trim() ?? "";
  const [width, height] = ["width", "height"].map((name) => /^([\d.]+)(?:px)?$/.exec(attribute(name))?.[1]);
  const [, , boxWidth, boxHeight] = attribute("viewBox").split(/[\s,]+/);
  return {
    width: width ? Number(width) : "100%",
    aspectRatio: `${boxWidth ?? width ?? 2} / ${boxHeight ?? height ?? 1}`,
  };
}

/** The browser would show its sign for a broken image. Entities are left to the frame: a few of them can fill the memory. */
function isBroken(svg: string): boolean {
  if (svg.length > MAX_CHECKED_CHARS || svg.includes("<!DOCTYPE")) return false;
  // Of another namespace, the elements have no handlers, scripts or styles.
  const inert = svg.replaceAll("www.w3.org", "none.invalid");
  return new DOMParser().parseFromString(inert, "text/xml").querySelector("parsererror") !== null;
}

/**
 * Only ever an image, which the browser draws without scripts or outside loads; never markup in the page. A few lines of
 * one may never end, and the browser gives a sandboxed frame a process of its own: it holds up nothing but itself.
 */
export function SvgPicture({ svg, alt, className, onFail }: SvgPictureProps) {
  // Written for a page, a drawing needs no namespace; an image does.
  const image = svg.replace(PLAIN_START, '$& xmlns="http://www.w3.org/2000/svg"');
  const src = `data:image/svg+xml;utf8,${encodeURIComponent(image.toWellFormed())}`;
  const [loaded, setLoaded] = useState(false);
  const giveUp = useEffectEvent(() => onFail());
  useLayoutEffect(() => {
    if (isBroken(svg)) giveUp();
  }, [svg]);
  useEffect(() => {
    if (loaded) return;
    const timer = setTimeout(giveUp, FRAME_PATIENCE_MS);
    return () => clearTimeout(timer);
  }, [loaded]);

  const style =
    "html, body, img { display: block; width: 100%; height: 100%; margin: 0; object-fit: contain }";
  return (
    <iframe
      role="img"
      title={alt}
      tabIndex={-1}
      sandbox=""
      srcDoc={`<!doctype html><style>${style}</style><img alt="" src="${src}">`}
      // The wheel and the menu stay the page's. Of another scheme than its document, a frame would not be transparent.
      className={cx("pointer-events-none [color-scheme:light]", className)}
      style={sizeOf(svg)}
      onLoad={() => setLoaded(true)}
    />
  );
}
