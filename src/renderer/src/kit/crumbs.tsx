import { ChevronRight } from "lucide-react";
import { Fragment } from "react";
import "./crumbs.css";

interface CrumbsProps {
  label: string;
  /** The places above this one, the top first. */
  trail: readonly { key: string; name: string; onOpen(): void }[];
  current: string;
}

/** Where the user is, and the way back up. */
export function Crumbs({ label, trail, current }: CrumbsProps) {
  return (
    <nav className="crumbs" aria-label={label}>
      {trail.map(({ key, name, onOpen }) => (
        <Fragment key={key}>
          <button type="button" className="cut" onClick={() => onOpen()}>
            {name}
          </button>
          <ChevronRight className="icon tiny" />
        </Fragment>
      ))}
      <span className="cut" aria-current="page">
        {current}
      </span>
    </nav>
  );
}
