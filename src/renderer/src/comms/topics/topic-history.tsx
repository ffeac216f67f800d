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
import { numeric, type Row, row, rows, str } from "../replies";
import { Entries } from "./entries";
import { reasonLabel } from "./labels";
import { claimsOf } from "./topic-view";
import { isBusy, type TopicProps, type Topics } from "./topics";

export function TopicHistory({ topics, view }: TopicProps) {
  const { t } = useTranslation();
  return (
    <>
      <Disclosure variant="plain" title={t("topics.savedEditions")}>
        {rows(view.briefs).map((edition, index) => (
          <Edition key={str(edition.id) || index} edition={edition} />
        ))}
      </Disclosure>
      <CutoffForm topics={topics} />
      <Entries>
        {rows(view.history).map((version, index) => (
          <Version key={str(version.digest) || index} version={version} />
        ))}
      </Entries>
    </>
  );
}

function Edition({ edition }: { edition: Row }) {
  const { t, i18n } = useTranslation();
  return (
    <section className="mb-4">
      <p className="small quiet">
        {localTime(str(edition.cutoff), i18n.language)} · {str(edition.policy)}
      </p>
      {rows(edition.top).map((item, index) => (
        <p key={str(item.id) || index} className="wrap-anywhere">
          {str(item.text)} · {reasonLabel(item.reason, t)}
        </p>
      ))}
    </section>
  );
}

/** Shows the topic as it was at a moment. */
function CutoffForm({ topics }: { topics: Topics }) {
  const { t } = useTranslation();
  const state = useStore(topics.store);
  function inspect(event: FormEvent) {
    event.preventDefault();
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
          <Button type="submit" disabled={isBusy(state)}>
            {t("topics.inspectCutoff")}
          </Button>
        </Toolbar>
      </Fields>
    </form>
  );
}

function Version({ version }: { version: Row }) {
  const { t, i18n } = useTranslation();
  return (
    <li>
      <Head
        of="group"
        title={t("topics.version", { count: numeric(version.revision) })}
        line={`${localTime(str(version.at), i18n.language)} · ${str(version.reviewer)}`}
      />
      {Object.entries(claimsOf(version)).map(([key, claim]) => (
        <p key={key} className="wrap-anywhere">
          {str(row(claim).text)} · {str(row(claim).status)}
        </p>
      ))}
    </li>
  );
}
