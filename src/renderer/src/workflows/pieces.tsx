/*
 * Small parts from which the transcript, the run detail and the result view are put together. They
 * take their content as props; only the engine's name is read from the app store.
 */
import { cx } from "@renderer/kit/class-names";
import { IconButton } from "@renderer/kit/icon-button";
import { useCopyFeedback } from "@renderer/markdown/code/copy-button";
import { useAppStore } from "@renderer/store/app-store";
import { copyText } from "@renderer/util/clipboard";
import { agentEngineLabel } from "@shared/engine/agent-engine-label";
import { stripAnsi } from "@shared/util/strip-ansi";
import { ArrowLeft } from "lucide-react";
import { Children, Fragment, type ReactNode } from "react";

// What the navigator's screens share.

const COPIED_MS = 1200;

/**
 * The selector returns a string, so a component is drawn again only when the label itself changes.
 * The fixed name serves when there is no label.
 */
export const useEngineName = () => useAppStore((state) => agentEngineLabel(state.oruEngine) ?? "Oru");

export function CopyButton({ text, className }: { text: string; className?: string }) {
  const { icon, label, confirm } = useCopyFeedback(COPIED_MS);
  // The button confirms only when `copyText` resolves to something truthy, so it does not report a
  // copy that was not made.
  const copy = async () => (await copyText(text)) && confirm();
  return <IconButton icon={icon} label={label} size="short" className={className} onClick={copy} />;
}

export function BackButton({ label, onBack }: { label: string; onBack(): void }) {
  return (
    <IconButton
      icon={ArrowLeft}
      label={label}
      size="short"
      className="-ml-1.5"
      data-back
      data-in-a-row
      onClick={onBack}
    />
  );
}

/** One quiet line of the children that are there, with dots between them. */
export function DottedLine({ className, children }: { className?: string; children: ReactNode }) {
  // `toArray` drops null, undefined and booleans but keeps empty strings. The filter removes those
  // too, or an empty piece would leave two dots in a row.
  const pieces = Children.toArray(children).filter(Boolean);
  if (pieces.length === 0) return null;
  return (
    <span className={cx("small quiet cut", className)}>
      {pieces.map((piece, index) => (
        <Fragment key={index}>
          {index > 0 && " · "}
          {piece}
        </Fragment>
      ))}
    </span>
  );
}

/** With `limited`, a long text scrolls on its own. */
export function Preformatted({ text, limited }: { text: string; limited?: boolean }) {
  // A limited block can take the focus, so that it can be scrolled by keyboard. ANSI codes are
  // stripped, as they would show up as stray characters.
  return (
    <pre
      className={cx(
        "code wrap-anywhere whitespace-pre-wrap rounded-control bg-wash px-3 py-2",
        limited && "max-h-80 overflow-auto",
      )}
      tabIndex={limited ? 0 : undefined}
    >
      {stripAnsi(text)}
    </pre>
  );
}
