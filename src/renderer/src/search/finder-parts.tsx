import { ArrowRight, type LucideIcon, Search } from "lucide-react";
import type { ComponentProps } from "react";
import "./finder-parts.css";

export function QueryField({ placeholder, ...input }: ComponentProps<"input">) {
  return (
    <label className="query">
      <Search className="icon large" />
      <input
        data-autofocus
        className="read"
        autoComplete="off"
        spellCheck={false}
        placeholder={placeholder}
        aria-label={placeholder}
        {...input}
      />
    </label>
  );
}

interface ResultRowProps extends ComponentProps<"button"> {
  icon: LucideIcon;
  title: string;
  detail: string;
}

export function ResultRow({ icon: Icon, title, detail, ...rest }: ResultRowProps) {
  return (
    <button type="button" className="row result-row" {...rest}>
      <Icon className="icon" />
      <span className="name">
        <strong className="cut">{title}</strong>
        <span className="small quiet cut">{detail}</span>
      </span>
      <ArrowRight className="icon" />
    </button>
  );
}
