/*
 * Renders the form for a topic together with its search for sources. The entered values live in
 * the form of the topics store: the fields read them there and write them through editForm, and a
 * subscriber in createTopics keeps each change for the owner. Searching and proposing go through
 * topics.run, whose task count disables the buttons until they end. What a search finds is listed
 * below it, and ticking an entry changes the list of source ids.
 */
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { ignoreSecondClick } from "@renderer/kit/second-click";
import { SelectField } from "@renderer/kit/select-field";
import { Toolbar } from "@renderer/kit/toolbar";
import { localTime } from "@renderer/util/local-time";
import type { TopicScope } from "@shared/comms/topic-request";
import type { FormEvent, KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { scopeLabel } from "./labels";
import { editForm, proposeTopic, searchSources } from "./proposing";
import { areTopicsBusy, type Topics } from "./topics";

const MAX_TEXT = 200;
/**
 * Without "all", which is only a filter in the workspace. These are also the values that the
 * schema for a kept entry in topics.ts accepts; a scope added only here would make that check
 * fail, and the kept entry would not be restored.
 */
const SCOPES: TopicScope[] = ["personal", "family", "work"];

/** Asks for a new topic, or for another name and other sources of one. */
export function TopicFormView({ topics }: { topics: Topics }) {
  const { t } = useTranslation();
  const state = useStore(topics.store);
  // A target means that an existing topic is edited, and its scope can't be changed then.
  const { name, scope, authority, target } = state.form;
  function submit(event: FormEvent) {
    // Without this the browser would send the form itself and load a page.
    event.preventDefault();
    // The promise can be dropped because run catches a failure and sets the failed flag that the
    // workspace shows.
    void topics.run(() => proposeTopic(topics));
  }
  // A name of blanks alone keeps the button disabled, which the required attribute would not do by
  // itself.
  return (
    <form className="my-5 border-border border-y py-5" onSubmit={submit}>
      <Fields>
        <Field
          label={t("topics.topicName")}
          required
          autoFocus
          maxLength={MAX_TEXT}
          value={name}
          onChange={(event) => editForm(topics, { name: event.target.value })}
        />
        <SelectField
          label={t("topics.scope")}
          span="short"
          value={scope}
          disabled={target !== null}
          options={SCOPES.map((value) => ({ value, label: scopeLabel(value, t) }))}
          onChange={(chosen) => editForm(topics, { scope: chosen })}
        />
        <SourceSearch topics={topics} />
        <p className="small quiet">
          {t("topics.linkDoesNotConfirm")}
          {authority && ` ${authority.system} · ${authority.id}`}
        </p>
        <Toolbar>
          {/* The first press may only search. */}
          <Button
            type="submit"
            variant="primary"
            disabled={areTopicsBusy(state) || !name.trim()}
            onClickCapture={ignoreSecondClick}
          >
            {t("topics.proposeTopic")}
          </Button>
        </Toolbar>
      </Fields>
    </form>
  );
}

function SourceSearch({ topics }: { topics: Topics }) {
  const { t } = useTranslation();
  const state = useStore(topics.store);
  const search = () => void topics.run(() => searchSources(topics));
  /** Enter would send the form. */
  function searchOnEnter(event: KeyboardEvent) {
    // An Enter that confirms a word in an input method, as for Japanese, belongs to the
    // composition and must not search.
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    // Comes before the check for running tasks, so that Enter doesn't send the form while the
    // search is locked either.
    event.preventDefault();
    // The disabled button doesn't stop the keyboard, so the lock has to be checked here as well.
    if (!areTopicsBusy(state)) search();
  }
  // Each edit of the query sets the matches back to null. If "rent" found 0, typing on to "rental"
  // removes the message, since nobody has searched for that yet. The entries found before stay
  // listed.
  return (
    <div data-span="full">
      <div className="flex items-end gap-2">
        <Field
          className="flex-1"
          short
          label={t("topics.findSources")}
          maxLength={MAX_TEXT}
          value={state.form.query}
          onChange={(event) => editForm(topics, { query: event.target.value, matches: null })}
          onKeyDown={searchOnEnter}
        />
        <Button disabled={areTopicsBusy(state)} onClick={search}>
          {t("topics.search")}
        </Button>
      </div>
      {state.form.matches === 0 && (
        <p className="small quiet mt-2" role="status">
          {t("palette.noMatches")}
        </p>
      )}
      <FoundSources topics={topics} />
    </div>
  );
}

function FoundSources({ topics }: { topics: Topics }) {
  const { i18n } = useTranslation();
  const { found, sources } = useStore(topics.store, ({ form }) => form);
  // Also the state before the first search; the message about no matches is shown by the caller.
  if (found.length === 0) return null;
  function choose(id: string, isChosen: boolean) {
    // A tick appends, so the ids keep the order of choosing: with a and b chosen, unticking a
    // leaves b, and ticking it again gives b, a. A new array is made each time, as the store's
    // state must not be changed in place.
    editForm(topics, { sources: isChosen ? [...sources, id] : sources.filter((other) => other !== id) });
  }
  return (
    <ul className="scroll mt-3 grid max-h-80 gap-3">
      {found.map((source, index) => {
        const { source_id: id } = source;
        // An empty id falls back to the position, so that entries without one don't share a key.
        return (
          <li key={id || index}>
            <Checkbox
              checked={sources.includes(id)}
              onChange={(isChosen) => choose(id, isChosen)}
              label={
                <>
                  <span className="font-medium">{source.title}</span>
                  <span className="small quiet block">
                    {source.account} · {localTime(source.source_at, i18n.language)}
                  </span>
                  <span className="two-lines wrap-anywhere">{source.text}</span>
                </>
              }
            />
          </li>
        );
      })}
    </ul>
  );
}
