import { OptionRow, type OptionRowProps } from "@renderer/kit/option-list";
import { ArrowRight, type LucideIcon } from "lucide-react";
import styles from "./result-row.module.css";

interface ResultRowProps extends Omit<OptionRowProps, "children"> {
  icon: LucideIcon;
  title: string;
  detail: string;
}

export function ResultRow({ icon: Icon, title, detail, ...option }: ResultRowProps) {
  return (
    <OptionRow className={styles.resultRow} {...option}>
      <Icon className="icon" />
      <span className="name">
        <strong className="cut">{title}</strong>
        <span className="small quiet cut">{detail}</span>
      </span>
      <ArrowRight className="icon" />
    </OptionRow>
  );
}
