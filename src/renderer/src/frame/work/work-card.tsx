import type { ReactNode } from "react";

interface WorkCardProps {
  mark: ReactNode;
  title: string;
  place: string | undefined;
  /** Stays whole when a long place name has to be cut. */
  state: string;
}

/** A state mark, a name and a quiet second line: what every row of agent work begins with. */
export function WorkSummary({ mark, title, place, state }: WorkCardProps) {
  return (
    <>
      <span className="grid w-3 flex-none place-items-center">{mark}</span>
      <span className="grid min-w-0 flex-1">
        <span className="cut font-medium">{title}</span>
        <span className="small quiet flex min-w-0">
          <span className="cut">{place}</span>
          <span className="cut max-w-4/5 flex-none whitespace-pre">{place ? ` · ${state}` : state}</span>
        </span>
      </span>
    </>
  );
}

/** The summary with its buttons, as an item of a list. */
export function WorkCard({ children, ...summary }: WorkCardProps & { children: ReactNode }) {
  return (
    <li className="card flex items-center gap-3 pr-3">
      <WorkSummary {...summary} />
      <span className="flex flex-none gap-1">{children}</span>
    </li>
  );
}
