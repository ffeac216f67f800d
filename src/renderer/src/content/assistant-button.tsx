import { Button, type ButtonProps } from "@renderer/kit/button";
import { NotBuiltDialog } from "@renderer/kit/not-built";
import { AGENT_LABEL } from "@shared/permissions/permission-gate";
import { useState } from "react";

/** Opens the assistant's panel. */
export function AssistantButton(look: ButtonProps) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <Button {...look} onClick={() => setOpen(true)} />
      {open && <NotBuiltDialog unbuilt="assistant" name={AGENT_LABEL} onClose={() => setOpen(false)} />}
    </>
  );
}
