import { Button } from "@renderer/kit/button";
import { Field, Labelled } from "@renderer/kit/field";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { MAX_GROUP_NAME } from "@shared/comms/limits";
import type { FormEvent } from "react";
import { useTranslation } from "react-i18next";
import { useStore } from "zustand";
import { isPanelBusy, type Panel } from "./panel";
import type { ListItem } from "./section-replies";

const ID_END = 6;

/** An address or number that is nobody's yet. */
export function ContactCandidate({ panel, selected }: { panel: Panel; selected: ListItem }) {
  const { t } = useTranslation();
  const state = useStore(panel.store);
  const { contactNames, existingPerson: personId, knownPeople } = state;
  const busy = isPanelBusy(state);
  const { id } = selected;
  const name = contactNames[id] ?? "";
  const people = knownPeople.map((person) => ({
    value: person.id,
    label: `${person.name} · ${person.id.slice(-ID_END)}`,
  }));

  function accept(event: FormEvent) {
    event.preventDefault();
    const kind = "personCandidateAccept";
    void panel.mutate(personId ? { kind, id, personId } : { kind, id, name });
  }
  return (
    <>
      <p className="read">
        {selected.contact_kind} · {selected.contact_value}
      </p>
      <p className="soft">{t("commsHome.identityHelp")}</p>
      <form className="grid w-full max-w-md gap-4" onSubmit={accept}>
        <Labelled label={t("commsHome.existingPerson")}>
          {(control) => (
            <Select
              className="w-full"
              value={personId}
              options={[{ value: "", label: t("commsHome.newPerson") }, ...people]}
              onChange={(existingPerson) => panel.store.setState({ existingPerson })}
              {...control}
            />
          )}
        </Labelled>
        <Field
          label={t("commsHome.name")}
          maxLength={MAX_GROUP_NAME}
          disabled={personId !== ""}
          value={name}
          onChange={({ target }) =>
            panel.store.setState({ contactNames: { ...contactNames, [id]: target.value } })
          }
        />
        <Toolbar>
          <Button type="submit" variant="primary" disabled={(!personId && !name.trim()) || busy}>
            {t("commsHome.verifyPerson")}
          </Button>
          <Button disabled={busy} onClick={() => panel.mutate({ kind: "personCandidateReject", id })}>
            {t("commsHome.dismissPerson")}
          </Button>
        </Toolbar>
      </form>
    </>
  );
}
