import type { ComponentProps } from "react";

/** The window opens no page of its own: the address goes to the system's browser. */
export function AtlasLink({ children, ...rest }: ComponentProps<"a">) {
  return (
    <a className="link" target="_blank" rel="noreferrer" {...rest}>
      {children}
    </a>
  );
}
