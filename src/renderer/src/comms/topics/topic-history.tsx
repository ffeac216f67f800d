/*
 * Renders the history of a topic: the editions saved in earlier briefs, a form for looking at a
 * past moment, and the topic's versions with their claims. Both lists come straight from the view
 * that was last read. The form keeps its moment and mode in the topics store, and sending it has
 * topics.open read the topic again with them. The view that comes back replaces the present one,
 * and when its own cutoff is set, isHistorical is true for it.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { Head } from "@renderer/kit/head";
import { SelectField } from "@renderer/kit/select-field";
import { Toolbar } from "@renderer/kit/toolbar";
import { localTime } from "@renderer/util/local-time";
import type { FormEvent } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { Entries } from "./entries";
import { reasonLabel } from "./labels";
import type { Edition, TopicVersion } from "./topic-view";
import { areTopicsBusy, type TopicProps, type Topics } from "./topics";

/**
 * Editions and versions appear in the order in which the view has them. An empty id or digest
 * falls back to the position as the key.
 */
export function TopicHistory({ topics, view }: TopicProps) {
  const { t } = useTranslation();
  return (
    <>
      <Disclosure variant="plain" title={t("topics.savedEditions")}>
        {view.briefs.map((edition, index) => (
          <SavedEdition key={edition.id || index} edition={edition} />
        ))}
      </Disclosure>
      <CutoffForm topics={topics} />
      <Entries>
        {view.history.map((version, index) => (
          <Version key={version.digest || index} version={version} />
        ))}
      </Entries>
    </>
  );
}

function SavedEdition({ edition }: { edition: Edition }) {
  const { t, i18n } = useTranslation();
  return (
    <section className="mb-4">
      <p className="small quiet">
        {localTime(edition.cutoff, i18n.language)} · {edition.policy}
      </p>
      {edition.top.map((item, index) => (
        <p key={item.id || index} className="wrap-anywhere">
          {item.text} · {reasonLabel(item.reason, t)}
        </p>
      ))}
    </section>
  );
}

/** Shows the topic as it was at a moment. */
function CutoffForm({ topics }: { topics: Topics }) {
  const { t } = useTranslation();
  // Changing the moment or the mode reads nothing by itself. The view on screen still belongs to
  // the mode it was read in, which the store keeps apart as viewMode.
  const state = useStore(topics.store);
  function inspect(event: FormEvent) {
    event.preventDefault();
    // Only the option is passed, because open takes the moment and the mode from the store. It
    // turns local time into UTC: 12:00 entered two hours ahead of UTC is asked for as 10:00Z. With
    // an empty moment it would read the present, hence the required field. The historical option
    // also keeps the tab and the entered moment, which a normal open resets.
    void topics.run(() => topics.open(state.openId, { historical: true }));
  }
  return (
    <form className="my-5" onSubmit={inspect}>
      <Fields>
        <Field
          type="datetime-local"
          required
          label={t("topics.cutoff")}
          value={state.cutoff}
          onChange={(event) => topics.store.setState({ cutoff: event.target.value })}
        />
        <SelectField
          label={t("topics.historicalMode")}
          value={state.mode}
          options={[
            { value: "recorded", label: t("topics.recorded") },
            { value: "retrospective", label: t("topics.retrospective") },
          ]}
          onChange={(mode) => topics.store.setState({ mode })}
        />
        <p className="small quiet">{t("topics.historyHelp")}</p>
        <Toolbar>
          <Button type="submit" disabled={areTopicsBusy(state)}>
            {t("topics.inspectCutoff")}
          </Button>
        </Toolbar>
      </Fields>
    </form>
  );
}

function Version({ version }: { version: TopicVersion }) {
  const { t, i18n } = useTranslation();
  // The claims are listed in full as that version holds them, not as a difference from the version
  // before. The revision is passed as count, which i18next also uses to choose a plural form.
  return (
    <li>
      <Head
        of="group"
        title={t("topics.version", { count: version.revision })}
        line={`${localTime(version.at, i18n.language)} · ${version.reviewer}`}
      />
      {Object.entries(version.payload.claims).map(([key, claim]) => (
        <p key={key} className="wrap-anywhere">
          {claim.text} · {claim.status}
        </p>
      ))}
    </li>
  );
}
