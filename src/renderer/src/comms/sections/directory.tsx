import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { useAppStore } from "@renderer/store/app-store";
import { keepText } from "@renderer/util/unsaved-text";
import { useKeptText } from "@renderer/util/use-kept-state";
import { MAX_GROUP_NAME } from "@shared/comms/limits";
import { Plus } from "lucide-react";
import type { FormEvent } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { isPanelBusy, type Panel, type PanelState, type TopicType } from "./panel";

const TOPIC_TYPES: TopicType[] = [
  "client",
  "property",
  "trip",
  "opportunity",
  "project",
  "family",
  "circle",
  "other",
];

export function DirectoryTools({ panel }: { panel: Panel }) {
  const { t } = useTranslation();
  const { section, reviewing } = useStore(panel.store);
  const ofPeople = section === "people";
  const review = t(ofPeople ? "commsHome.peopleReview" : "commsHome.topicReview");
  return (
    <>
      <Button onClick={panel.toggleReview}>{reviewing ? t("commsHome.showDirectory") : review}</Button>
      <Button icon={Plus} onClick={() => panel.store.setState({ form: ofPeople ? "person" : "topic" })}>
        {t(ofPeople ? "commsHome.addPerson" : "commsHome.addTopic")}
      </Button>
    </>
  );
}

interface CreationFormProps {
  panel: Panel;
  form: NonNullable<PanelState["form"]>;
}

export function CreationForm({ panel, form }: CreationFormProps) {
  const { t } = useTranslation();
  const state = useStore(panel.store);
  const { topicType, selected } = state;
  const workspaceId = useAppStore(({ activeWorkspace }) => activeWorkspace?.id);
  const key = `comms:new-${form}:v1:${workspaceId}`;
  const [name, setName] = useKeptText(key);

  async function create(event: FormEvent) {
    event.preventDefault();
    // Whoever comes back meanwhile would add it a second time.
    keepText(key, null);
    const isCreated = await (form === "person"
      ? panel.addPerson(name)
      : panel.mutate({ kind: "groupCreate", name, topicType }));
    if (!isCreated) setName((typed) => typed);
  }

  function close() {
    setName("");
    panel.store.setState({ form: null });
  }
  return (
    <form className="grid gap-2" onSubmit={create}>
      <Toolbar>
        <Field
          autoFocus
          aria-label={t("commsHome.name")}
          placeholder={t("commsHome.name")}
          maxLength={MAX_GROUP_NAME}
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
        {form === "topic" && (
          <Select
            aria-label={t("commsHome.topicType")}
            value={topicType}
            options={TOPIC_TYPES.map((value) => ({ value, label: value }))}
            onChange={(next) => panel.store.setState({ topicType: next })}
          />
        )}
        <Button
          type="submit"
          variant={selected ? undefined : "primary"}
          disabled={!name.trim() || isPanelBusy(state)}
        >
          {t("common.save")}
        </Button>
        <Button variant="bare" onClick={close}>
          {t("common.close")}
        </Button>
      </Toolbar>
      {form === "person" && <p className="small quiet">{t("commsHome.personCreateHelp")}</p>}
    </form>
  );
}
