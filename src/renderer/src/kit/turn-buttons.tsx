import { type ReactNode, useLayoutEffect, useRef } from "react";
import { Button, type ButtonProps } from "./button";
import { Toolbar } from "./toolbar";

interface TurnButtonsProps extends Pick<ButtonProps, "variant"> {
  previous: string;
  next: string;
  /** Missing on the first page. */
  onPrevious?(): void;
  /** Missing on the last page. */
  onNext?(): void;
  className?: string;
  /** Tells between the two where the user is. */
  children?: ReactNode;
}

/** Leads through something that is shown a page at a time. Keep it in sight while the next page loads. */
export function TurnButtons({
  previous,
  next,
  onPrevious,
  onNext,
  variant,
  className,
  children,
}: TurnButtonsProps) {
  const bar = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    // A button that has led to the end drops the focus, and the keyboard would have to start from the top.
    const focused = document.activeElement;
    if (focused?.matches(":disabled") && bar.current?.contains(focused))
      bar.current.querySelector<HTMLElement>("button:not(:disabled)")?.focus({ preventScroll: true });
  });
  return (
    <Toolbar ref={bar} className={className}>
      <Button variant={variant} size="short" disabled={!onPrevious} onClick={onPrevious}>
        {previous}
      </Button>
      {children}
      <Button variant={variant} size="short" disabled={!onNext} onClick={onNext}>
        {next}
      </Button>
    </Toolbar>
  );
}
