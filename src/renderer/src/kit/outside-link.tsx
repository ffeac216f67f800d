import { openExternal } from "@renderer/util/open-external";
import { ArrowUpRight } from "lucide-react";
import { LinkButton } from "./button";

/** Opens a web address in the system's browser. */
export function OutsideLink({ address, children }: { address: string; children: string }) {
  return (
    <LinkButton
      className="inline-flex items-center gap-1 justify-self-start"
      onClick={() => openExternal(address)}
    >
      {children}
      <ArrowUpRight className="icon tiny" />
    </LinkButton>
  );
}
