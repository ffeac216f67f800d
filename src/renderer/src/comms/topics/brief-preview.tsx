/*
 * Requests a brief for the current scope and shows what comes back. The brief and the flag that
 * unfolds it both live in the topics store, so `generate` writes them there and the components
 * below draw from it. Generating a brief and opening a topic from an entry go through
 * `topics.run`, while unfolding the list just sets the flag.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { localTime } from "@renderer/util/local-time";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { Gaps } from "./gaps";
import { reasonLabel, sectionLabel } from "./labels";
import { changeTopics } from "./requests";
import { type BriefItem, type TopicBrief, topicBrief } from "./topic-replies";
import { areTopicsBusy, type Topics } from "./topics";

/** What matters in all topics, put together when the user asks for it. */
export function BriefPreview({ topics }: { topics: Topics }) {
  const { t } = useTranslation();
  const state = useStore(topics.store);
  // The store is touched only after the reply has been parsed, so an error in either step leaves
  // the former brief on screen. Both values are set together: a new brief starts folded even if
  // the last one was unfolded.
  async function generate() {
    const brief = topicBrief.parse(await changeTopics("brief", { scope: state.scope }));
    topics.store.setState({ brief, showsWholeBrief: false });
  }
  return (
    <>
      <Head title={t("topics.brief")} line={t("topics.briefIntro")}>
        <Button variant="primary" disabled={areTopicsBusy(state)} onClick={() => topics.run(generate)}>
          {t("topics.generate")}
        </Button>
      </Head>
      {state.brief && <Brief topics={topics} brief={state.brief} />}
    </>
  );
}

function Brief({ topics, brief }: { topics: Topics; brief: TopicBrief }) {
  const { t, i18n } = useTranslation();
  const isWhole = useStore(topics.store, (state) => state.showsWholeBrief);
  const { top, candidates, remaining, context_coverage: context } = brief;
  // `selected` splits the candidates: those without it are listed here with their reason, the
  // others make up the unfolded list. `top` and `remaining` come ready from the reply and aren't
  // worked out from the candidates. With five selected, three in `top` and `remaining` at 2, the
  // button shows a count of 2, and a click replaces the three entries by all five.
  const withheld = candidates.filter(({ selected }) => !selected);
  return (
    <>
      <p className="small quiet">
        {localTime(brief.cutoff, i18n.language)} · {brief.policy}
      </p>
      <Items roomy className="mt-2">
        {(isWhole ? candidates.filter(({ selected }) => selected) : top).map((item, index) => (
          <BriefEntry key={item.id || index} topics={topics} item={item} />
        ))}
      </Items>
      {remaining > 0 && !isWhole && (
        <Button className="mt-2" onClick={() => topics.store.setState({ showsWholeBrief: true })}>
          {t("topics.remaining", { count: remaining })}
        </Button>
      )}
      {top.length === 0 && <p className="quiet py-2">{t("topics.noNewItems")}</p>}
      <Disclosure title={t("topics.withheld")} className="mt-5">
        <ul className="grid gap-2">
          {withheld.map((item, index) => (
            <li key={index} className="wrap-anywhere">
              {item.text} — {reasonLabel(item.reason, t)}
            </li>
          ))}
        </ul>
      </Disclosure>
      <section className="mt-5">
        <Head title={t("topics.coverage")} />
        <p className="soft">
          {t("topics.contextSnapshot", {
            state: context.state,
            time: localTime(context.observed_at, i18n.language),
          })}
        </p>
        {brief.coverage.map((coverage, index) => (
          <Gaps key={coverage.topic_id || index} coverage={coverage} />
        ))}
      </section>
    </>
  );
}

function BriefEntry({ topics, item }: { topics: Topics; item: BriefItem }) {
  const { t, i18n } = useTranslation();
  // Without a topic id the entry gets no `onOpen`, as there would be no topic to go to.
  const { topic_id: topicId, due_at: due } = item;
  return (
    <Item
      title={item.title}
      beside={<span className="small quiet">{sectionLabel(item.section, t)}</span>}
      onOpen={topicId ? () => topics.run(() => topics.open(topicId)) : undefined}
    >
      <span className="wrap-anywhere">{item.text}</span>
      <span className="small quiet">
        {reasonLabel(item.reason, t)} · {due ? localTime(due, i18n.language) : t("topics.undated")}
      </span>
    </Item>
  );
}
