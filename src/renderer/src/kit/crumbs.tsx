import { ChevronRight } from "lucide-react";
import { Fragment, type ReactNode } from "react";
import "./crumbs.css";

interface CrumbStepsProps {
  /** The places above this one, the top first. One that can't be opened is only named. */
  trail: readonly { key: string; name: string; onOpen?(): void }[];
  /** Left out where the screen's own head follows. */
  current?: string;
}

interface CrumbsProps extends CrumbStepsProps {
  label: string;
  /** More steps, from elsewhere. */
  children?: ReactNode;
}

/** Where the user is, and the way back up. */
export function Crumbs({ label, children, ...steps }: CrumbsProps) {
  return (
    <nav className="crumbs" aria-label={label}>
      <CrumbSteps {...steps} />
      {children}
    </nav>
  );
}

/** The steps alone, for a screen that adds its own to the crumbs of its frame. */
export function CrumbSteps({ trail, current }: CrumbStepsProps) {
  return (
    <>
      {trail.map(({ key, name, onOpen }, index) => (
        <Fragment key={key}>
          {index > 0 && <ChevronRight className="icon tiny" />}
          {onOpen ? (
            <button type="button" className="cut" onClick={() => onOpen()}>
              {name}
            </button>
          ) : (
            <span className="cut">{name}</span>
          )}
        </Fragment>
      ))}
      {current && (
        <>
          {trail.length > 0 && <ChevronRight className="icon tiny" />}
          <span className="cut" aria-current="page">
            {current}
          </span>
        </>
      )}
    </>
  );
}
