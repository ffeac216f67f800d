import { useState } from "react";
import { useEscape } from "./use-escape";

/** Leave both out and the popup keeps its own state. */
export interface OpenStateProps {
  open?: boolean;
  onOpenChange?(open: boolean): void;
}

export function useOpenState({ open: controlled, onOpenChange }: OpenStateProps) {
  const [own, setOwn] = useState(false);
  const open = controlled ?? own;

  function setOpen(next: boolean) {
    setOwn(next);
    onOpenChange?.(next);
  }

  useEscape(() => setOpen(false), open);
  return { open, onOpenChange: setOpen };
}
