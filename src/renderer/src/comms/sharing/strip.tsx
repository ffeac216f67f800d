/*
 * Switches between a link and an unfolded card, while the caller owns `open` and the content.
 * Focus is looked after here, because the control that was pressed disappears with each switch.
 */
import { Button, LinkButton } from "@renderer/kit/button";
import { Head } from "@renderer/kit/head";
import { useKeptFocus } from "@renderer/kit/use-kept-focus";
import { useReturnedFocus } from "@renderer/kit/use-returned-focus";
import { type ReactNode, useRef } from "react";

interface StripProps {
  open: boolean;
  openLabel: string;
  title: string;
  closeLabel: string;
  /** Its buttons are locked. */
  busy: boolean;
  onOpen(): void;
  onClose(): void;
  children: ReactNode;
}

/** One link above a conversation, which unfolds into what it offers. */
export function Strip({ open, openLabel, title, closeLabel, busy, onOpen, onClose, children }: StripProps) {
  // Sits on the outer element, which stays mounted while the link and the card replace each other.
  const strip = useRef<HTMLDivElement>(null);
  // The button is looked up when the function is called, so it is the first one of whatever is
  // rendered by then.
  useKeptFocus(strip, () => strip.current?.querySelector("button"));
  // Locked buttons can lose the keyboard focus, hence the dependence on `busy`.
  useReturnedFocus(busy, strip);
  return (
    <div ref={strip} className={open ? "min-w-0 basis-full" : undefined}>
      {open ? (
        <section aria-label={title} className="card grid justify-items-start gap-3">
          <Head title={title} className="mb-0 w-full">
            <Button variant="bare" size="short" onClick={onClose}>
              {closeLabel}
            </Button>
          </Head>
          {children}
        </section>
      ) : (
        <LinkButton className="small" onClick={onOpen}>
          {openLabel}
        </LinkButton>
      )}
    </div>
  );
}
