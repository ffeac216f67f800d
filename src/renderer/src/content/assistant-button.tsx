import { Button, type ButtonProps } from "@renderer/kit/button";
import { assistantOpener } from "./copilot-store";

interface AssistantButtonProps extends Omit<ButtonProps, "onClick"> {
  /** Closes the dialog that it stands in, which would keep the focus from the panel. */
  onLeave?(): void;
}

/** Opens the assistant's panel. */
export function AssistantButton({ onLeave, ...look }: AssistantButtonProps) {
  function open() {
    onLeave?.();
    assistantOpener.onClick();
  }
  return <Button {...look} {...assistantOpener} onClick={open} />;
}
