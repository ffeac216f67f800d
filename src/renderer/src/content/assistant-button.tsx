import { Button, type ButtonProps } from "@renderer/kit/button";
import { useCopilotStore } from "./copilot-store";

/** Opens the assistant's panel. */
export function AssistantButton(look: ButtonProps) {
  const { setOpen } = useCopilotStore.getState();
  return <Button {...look} onClick={() => setOpen(true)} />;
}
