/*
 * Lists the topics of the chosen scope, with buttons to begin a new one and to import records. The
 * items come from the store, where loadList puts them, and the form unfolds above them while its
 * flag is set. Opening an entry goes through topics.run, so it locks the buttons and reports
 * failures like other tasks.
 */
import { Button } from "@renderer/kit/button";
import { Item, Items } from "@renderer/kit/item";
import { Toolbar } from "@renderer/kit/toolbar";
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { scopeLabel } from "./labels";
import { importRecords, toggleForm } from "./proposing";
import { TopicFormView } from "./topic-form";
import type { TopicItem } from "./topic-replies";
import { areTopicsBusy, type Topics } from "./topics";

export function TopicList({ topics }: { topics: Topics }) {
  const { t } = useTranslation();
  const state = useStore(topics.store);
  return (
    <>
      <Toolbar>
        <Button icon={Plus} aria-expanded={state.form.isShown} onClick={() => toggleForm(topics)}>
          {t("topics.newTopic")}
        </Button>
        <Button
          variant="bare"
          disabled={areTopicsBusy(state)}
          onClick={() => topics.run(() => importRecords(topics))}
        >
          {t("topics.importRecords")}
        </Button>
      </Toolbar>
      {state.form.isShown && <TopicFormView topics={topics} />}
      <Items className="mt-3">
        {state.items.map((item, index) => (
          <TopicEntry key={item.id || index} topics={topics} item={item} />
        ))}
      </Items>
    </>
  );
}

function TopicEntry({ topics, item }: { topics: Topics; item: TopicItem }) {
  const { t } = useTranslation();
  const { id, title, scope, revision } = item;
  // Revision 0 means that no version has been accepted, so the entry reads as proposed and not as
  // version 0.
  const state = revision ? t("topics.version", { count: revision }) : t("topics.proposed");
  // A group of the index is opened in the same way: topics.open recognises it and fills the form
  // instead, so the list stays on screen.
  return (
    <Item title={title} onOpen={() => topics.run(() => topics.open(id))}>
      <span className="small quiet">
        {scopeLabel(scope, t)} · {state}
      </span>
    </Item>
  );
}
