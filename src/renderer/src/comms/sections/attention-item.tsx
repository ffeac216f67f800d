import { Button, LinkButton } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Field } from "@renderer/kit/field";
import { Toolbar } from "@renderer/kit/toolbar";
import { localDate } from "@renderer/util/local-date";
import type { IndexRequest } from "@shared/comms/comms-request";
import type { FormEvent } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import type { Message } from "../conversations/message";
import { Excerpts } from "./excerpts";
import { isPanelBusy, type Panel } from "./panel";
import type { ListItem } from "./section-replies";

interface ItemProps {
  panel: Panel;
  selected: ListItem;
}

export function AttentionItem({ panel, selected }: ItemProps) {
  const { t } = useTranslation();
  const { conversation_id, channel, account, title, text, evidence } = selected;
  function openConversation() {
    const messageId = selected.source_ref || selected.id;
    // A task can also be made of a whole conversation.
    const opensAt = selected.kind === "message" ? ({ id }: Message) => id === messageId : undefined;
    panel.store.setState({ feed: { id: conversation_id, channel, account, name: title, opensAt } });
  }
  return (
    <>
      {text && <p className="read whitespace-pre-wrap wrap-anywhere">{text}</p>}
      <Decisions panel={panel} selected={selected} />
      {evidence.length > 0 && (
        <Disclosure title={t("commsHome.why")} className="w-full">
          <Excerpts evidence={evidence} />
        </Disclosure>
      )}
      {conversation_id && (
        <LinkButton onClick={openConversation}>{t("commsHome.openConversation")}</LinkButton>
      )}
    </>
  );
}

type Verb = IndexRequest<"itemState">["state"];

/** What the user can do with an item, by what they have decided on it before. */
function Decisions({ panel, selected }: ItemProps) {
  const { t } = useTranslation();
  const state = useStore(panel.store);
  const { id } = selected;
  const decide = (verb: Verb, label: string, main?: boolean) => (
    <Button
      variant={main ? "primary" : undefined}
      disabled={isPanelBusy(state)}
      onClick={() => panel.mutate({ kind: "itemState", id, state: verb })}
    >
      {label}
    </Button>
  );

  if (!selected.work_state)
    return (
      <Toolbar>
        {decide("confirm", t("commsHome.addTask"), true)}
        {decide("dismiss", t("commsHome.notAction"))}
      </Toolbar>
    );
  if (selected.work_state === "completed") return decide("reopen", t("commsView.reopen"));
  return (
    <>
      <Toolbar>
        {decide("complete", t("commsHome.done"), true)}
        <Button onClick={() => panel.store.setState({ deferId: id })}>{t("commsHome.remind")}</Button>
      </Toolbar>
      {state.deferId === id && <Reminder panel={panel} />}
    </>
  );
}

/** The host counts the days by UTC. */
const earliestReminder = () => [localDate(), new Date().toISOString().slice(0, 10)].sort()[1];

function Reminder({ panel }: { panel: Panel }) {
  const { t } = useTranslation();
  const state = useStore(panel.store);
  const { deferId: id, until } = state;
  function save(event: FormEvent) {
    event.preventDefault();
    void panel.mutate({ kind: "itemState", id, state: "defer", until });
  }
  return (
    <form onSubmit={save}>
      <Toolbar>
        <Field
          type="date"
          autoFocus
          aria-label={t("commsHome.remindDate")}
          min={earliestReminder()}
          value={until}
          onChange={(event) => panel.store.setState({ until: event.target.value })}
        />
        <Button type="submit" disabled={!until || isPanelBusy(state)}>
          {t("common.save")}
        </Button>
      </Toolbar>
    </form>
  );
}
