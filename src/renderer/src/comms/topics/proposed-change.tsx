/*
 * Renders one proposed change as a list item: a checkbox, the accepted text, the proposed words,
 * and then the reason, quotes and dependencies. It holds no state of its own; the tick comes from
 * the parent and goes back through `onTick`.
 */
import { Checkbox } from "@renderer/kit/checkbox";
import { Disclosure } from "@renderer/kit/disclosure";
import { Fact, Facts } from "@renderer/kit/facts";
import { showHidden } from "@renderer/kit/show-hidden";
import { localTime } from "@renderer/util/local-time";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { Quote } from "./quote";
import { TOPIC_KEY, type TopicChange, wordsOf } from "./topic-change";
import type { TopicVersion } from "./topic-view";

/**
 * The parent owns the tick, since it sends the ticked keys together when the user accepts.
 */
interface ProposedChangeProps {
  change: TopicChange;
  /** The accepted version. */
  current: TopicVersion;
  isTicked: boolean;
  disabled: boolean;
  onTick(isTicked: boolean): void;
}

/** One proposed change beside what it would replace. */
export function ProposedChange({ change, current, isTicked, disabled, onTick }: ProposedChangeProps) {
  const { t, i18n } = useTranslation();
  // Names the checkbox after the proposed words. It has to be unique on the page, because many
  // changes can stand there at once.
  const id = useId();
  const { key, value, quote, depends_on: dependencies } = change;
  // A claim that is new has no accepted entry, and then the "not established" text stands in; an
  // empty accepted text is treated alike.
  const before = current.payload.claims[key]?.text;
  // Empty parts of the small line drop out before joining, so a kind "task" with nothing else
  // reads "task", without stray dots. Sources show only for a change under `TOPIC_KEY`.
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
              {showHidden(wordsOf(change))}
            </strong>
          </Fact>
        </Facts>
        <p className="small quiet mt-2">
          {[value.kind, value.status, localTime(value.due_at, i18n.language)].filter(Boolean).join(" · ")}
        </p>
        <p className="soft">{change.reason}</p>
        {key === TOPIC_KEY && (
          <Disclosure variant="slight" title={t("topics.sourceLinks")}>
            <p className="small wrap-anywhere">{value.sources.join(", ")}</p>
          </Disclosure>
        )}
        {change.evidence.map((evidence, index) => (
          <Quote key={index}>{evidence.quote}</Quote>
        ))}
        {quote && <Quote>{quote}</Quote>}
        {dependencies.length > 0 && (
          <p className="small quiet">{t("topics.dependencies", { ids: dependencies.join(", ") })}</p>
        )}
      </div>
    </li>
  );
}
