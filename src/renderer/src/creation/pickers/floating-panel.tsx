import { cx } from "@renderer/kit/class-names";
import {
  type ComponentProps,
  type RefObject,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import type { Placement } from "./placement";

interface FloatingPanelProps extends Omit<ComponentProps<"div">, "ref" | "style"> {
  /** What it belongs to, and follows. */
  control: RefObject<HTMLElement | null>;
  place: Placement;
  /** The pointer went down on neither the panel nor the control. */
  onPressOutside?(target: EventTarget | null): void;
}

const contains = ({ current }: RefObject<HTMLElement | null>, target: EventTarget | null) =>
  target instanceof Node && current?.contains(target) === true;

/**
 * Stands above everything while it is drawn, and yet inside the element that draws it: what lies outside a modal dialog
 * can't be used.
 */
export function FloatingPanel({ control, place, onPressOutside, className, ...rest }: FloatingPanelProps) {
  const panel = useRef<HTMLDivElement>(null);
  const [style, setStyle] = useState({});
  const follow = useEffectEvent(() => {
    const box = control.current?.getBoundingClientRect();
    if (box) setStyle(place(box, { width: window.innerWidth, height: window.innerHeight }));
  });
  const followScroll = useEffectEvent(({ target }: Event) => {
    if (!contains(panel, target)) follow();
  });
  const notePress = useEffectEvent(({ target }: Event) => {
    if (!contains(panel, target) && !contains(control, target)) onPressOutside?.(target);
  });

  useLayoutEffect(() => {
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    panel.current?.showPopover();
    follow();
    window.addEventListener("resize", () => follow(), options);
    window.addEventListener("scroll", (event) => followScroll(event), options);
    window.addEventListener("pointerdown", (event) => notePress(event), options);
    return () => listening.abort();
  }, []);

  return (
    <div
      ref={panel}
      popover="manual"
      className={cx("popover fixed m-0 flex flex-col text-primary", className)}
      style={style}
      {...rest}
    />
  );
}
