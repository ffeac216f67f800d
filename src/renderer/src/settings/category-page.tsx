import { ToolPage } from "@renderer/kit/tool-page";
import { type ReactNode, useLayoutEffect, useRef } from "react";
import styles from "./settings.module.css";

interface CategoryPageProps {
  title: string;
  /** What the settings are of. */
  line: string;
  children: ReactNode;
}

/** The column beside the categories. It starts at its top with every category. */
export function CategoryPage({ title, line, children }: CategoryPageProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const shown = useRef(title);
  useLayoutEffect(() => {
    if (shown.current !== title) scroller.current?.scrollTo({ top: 0 });
    shown.current = title;
  }, [title]);

  return (
    <ToolPage ref={scroller} className={styles.column}>
      <header className="mb-4">
        <p className="small quiet">{line}</p>
        <h2 className="title">{title}</h2>
      </header>
      {children}
    </ToolPage>
  );
}
