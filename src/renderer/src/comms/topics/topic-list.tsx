import { Button } from "@renderer/kit/button";
import { Item, Items } from "@renderer/kit/item";
import { Toolbar } from "@renderer/kit/toolbar";
import { Plus } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { numeric, type Row, str } from "../replies";
import { scopeLabel } from "./labels";
import { importRecords, toggleForm } from "./proposing";
import { TopicFormView } from "./topic-form";
import { isBusy, type Topics } from "./topics";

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
          disabled={isBusy(state)}
          onClick={() => topics.run(() => importRecords(topics))}
        >
          {t("topics.importRecords")}
        </Button>
      </Toolbar>
      {state.form.isShown && <TopicFormView topics={topics} />}
      <Items className="mt-3">
        {state.items.map((item, index) => (
          <TopicItem key={str(item.id) || index} topics={topics} item={item} />
        ))}
      </Items>
    </>
  );
}

function TopicItem({ topics, item }: { topics: Topics; item: Row }) {
  const { t } = useTranslation();
  const revision = numeric(item.revision);
  const state = revision ? t("topics.version", { count: revision }) : t("topics.proposed");
  return (
    <Item title={str(item.title)} onOpen={() => topics.run(() => topics.open(str(item.id)))}>
      <span className="small quiet">
        {scopeLabel(item.scope, t)} · {state}
      </span>
    </Item>
  );
}
