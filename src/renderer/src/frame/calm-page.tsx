import type { ReactNode, Ref } from "react";

/** The scrolling text column of the calm views. */
export function CalmPage({ ref, children }: { ref?: Ref<HTMLDivElement>; children: ReactNode }) {
  return (
    <div ref={ref} className="scroll min-h-0 flex-1 [scrollbar-gutter:stable_both-edges]">
      <div className="column pt-[clamp(1.5rem,8vh,5rem)]">{children}</div>
    </div>
  );
}

interface CalmSectionProps {
  title: string;
  count?: number;
  /** A short, bare `Button` at the right of the heading. */
  action?: ReactNode;
  children: ReactNode;
}

export function CalmSection({ title, count, action, children }: CalmSectionProps) {
  return (
    <section className="mt-10">
      <div className="-mr-3 mb-2 flex h-7 items-center justify-between">
        <h2 className="read strong cut">
          {title} {count !== undefined && <span className="small quiet ml-1 font-normal">{count}</span>}
        </h2>
        {action}
      </div>
      {children}
    </section>
  );
}
