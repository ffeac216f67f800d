import { Checkbox } from "@renderer/kit/checkbox";
import { Disclosure } from "@renderer/kit/disclosure";
import { Fact, Facts } from "@renderer/kit/facts";
import { localTime } from "@renderer/util/local-time";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { firstText, type Row, row, rows, str } from "../replies";
import { Quote } from "./quote";
import { claimsOf, sourceIds, TOPIC_KEY } from "./topic-view";

interface ProposedChangeProps {
  change: Row;
  /** The accepted version. */
  current: Row;
  isTicked: boolean;
  disabled: boolean;
  onTick(isTicked: boolean): void;
}

/** One proposed change beside what it would replace. */
export function ProposedChange({ change, current, isTicked, disabled, onTick }: ProposedChangeProps) {
  const { t, i18n } = useTranslation();
  const id = useId();
  const value = row(change.value);
  const before = str(row(claimsOf(current)[str(change.key)]).text);
  const dependencies = sourceIds(change.depends_on);
  return (
    <li className="flex gap-3">
      <Checkbox
        className="mt-0.5"
        checked={isTicked}
        disabled={disabled}
        aria-labelledby={id}
        onChange={onTick}
      />
      <div className="min-w-0 flex-1">
        <Facts>
          <Fact label={t("topics.before")}>{before || t("topics.notEstablished")}</Fact>
          <Fact label={t("topics.proposed")}>
            <strong id={id} className="font-medium">
              {firstText(value.text, value.title)}
            </strong>
          </Fact>
        </Facts>
        <p className="small quiet mt-2">
          {[str(value.kind), str(value.status), localTime(str(value.due_at), i18n.language)]
            .filter(Boolean)
            .join(" · ")}
        </p>
        <p className="soft">{str(change.reason)}</p>
        {change.key === TOPIC_KEY && (
          <Disclosure variant="slight" title={t("topics.sourceLinks")}>
            <p className="small wrap-anywhere">{sourceIds(value.sources).join(", ")}</p>
          </Disclosure>
        )}
        {rows(change.evidence).map((evidence, index) => (
          <Quote key={index}>{str(evidence.quote)}</Quote>
        ))}
        {str(change.quote) && <Quote>{str(change.quote)}</Quote>}
        {dependencies.length > 0 && (
          <p className="small quiet">{t("topics.dependencies", { ids: dependencies.join(", ") })}</p>
        )}
      </div>
    </li>
  );
}
