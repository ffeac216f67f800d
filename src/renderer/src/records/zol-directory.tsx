/*
 * Connects and disconnects a workspace's record service, and offers a search through the records
 * of one entity at a time. The directory reads the model and refreshes it after a change of
 * connection; the finder appears only while there is a model. The chosen entity and the search
 * text are held above the finder, which reports each change of them upwards and turns them into a
 * query for the view below it.
 */
import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { openReference } from "@renderer/references/follow-reference";
import { useCall } from "@renderer/util/use-call";
import type { ContentSnapshot } from "@shared/content/types";
import { zolContentReference } from "@shared/content/workspace-references";
import type { ZolModel } from "@shared/records/zol-model";
import { Search } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { OpenRecord } from "./record-rows";
import { useZolModel } from "./use-zol-read";
import { ZolErrorMessage } from "./zol-error-message";
import { ZolQueryView } from "./zol-query-view";

/** Connects a workspace to a record service on this machine, and finds records in it. */
export function ZolDirectory({ snapshot: { workspaceId } }: { snapshot: ContentSnapshot }) {
  const { t } = useTranslation();
  const { value: model, error: readError, refresh } = useZolModel(workspaceId);
  const connection = useCall();
  // It outlives the model, which goes for a moment whenever the connection changes.
  const [wanted, setWanted] = useState({ entityKey: "", search: "" });
  // An error from connecting or disconnecting goes before one from reading the model, so only one
  // message stands there.
  const error = connection.error ?? readError;

  // The model is read again only after a successful connection. A refusal leaves the one on
  // screen, and its error is shown by way of the call.
  async function connect() {
    const reply = await connection.call(() => oruDesktop.zol.connect(workspaceId));
    if (reply?.ok) await refresh();
  }

  // Refreshes whatever the answer was, unlike connect, so that the screen follows the actual state
  // of the connection even after a failed attempt.
  async function disconnect() {
    await connection.call(() => oruDesktop.zol.disconnect(workspaceId));
    await refresh();
  }

  return (
    <section>
      <Head title={t("zol.records")} line={t("zol.connectionHelp")}>
        <Toolbar>
          <Button disabled={connection.busy} onClick={connect}>
            {t("zol.connect")}
          </Button>
          {model && (
            <Button variant="bare" className="-mr-3" disabled={connection.busy} onClick={disconnect}>
              {t("zol.disconnect")}
            </Button>
          )}
        </Toolbar>
      </Head>
      {error && <ZolErrorMessage error={error} />}
      {model && <RecordFinder workspaceId={workspaceId} model={model} wanted={wanted} onWant={setWanted} />}
    </section>
  );
}

interface RecordFinderProps {
  workspaceId: string;
  model: ZolModel;
  wanted: { entityKey: string; search: string };
  /**
   * Takes the whole choice, not a part of it. Callers spread the present one first, or changing
   * the entity would lose the search text.
   */
  onWant(wanted: RecordFinderProps["wanted"]): void;
}

function RecordFinder({ workspaceId, model, wanted, onWant }: RecordFinderProps) {
  const { t } = useTranslation();
  const { entities, label = "", modelDigest } = model;
  const { search } = wanted;
  const find = (wantedKey: string) => entities.find(({ key }) => key === wantedKey);
  // The wanted entity comes first, then "client", then whatever the model lists first. With
  // nothing wanted yet and the entities "trip" and "client", this picks "client"; without "client"
  // it picks "trip". A wanted key that the model lacks isn't cleared, so it counts again once the
  // model has it.
  const entity = find(wanted.entityKey) ?? find("client") ?? entities[0];
  // A model without entities has nothing to choose or search.
  if (!entity) return null;

  // Opening beside goes by the record's reference alone; opening in place also needs the workspace
  // and the model's label. That label is an empty string if the model has none.
  const open: OpenRecord = ({ reference }, beside) => {
    if (beside) openReference(zolContentReference(reference));
    else void openWorkspaceRecord(workspaceId, label, reference);
  };

  // The query id is made from the entity's key, such as "client:all". The model's digest goes with
  // it, so a changed model makes a different query even for the same search.
  return (
    <>
      {label && <p className="strong mb-3">{label}</p>}
      <Toolbar>
        <Select
          short
          aria-label={t("zol.objectType")}
          value={entity.key}
          options={entities.map(({ key, plural }) => ({ value: key, label: plural }))}
          onChange={(entityKey) => onWant({ ...wanted, entityKey })}
        />
        <Field
          type="search"
          icon={Search}
          aria-label={t("zol.search")}
          placeholder={t("zol.search")}
          value={search}
          onChange={({ target }) => onWant({ ...wanted, search: target.value })}
        />
      </Toolbar>
      <ZolQueryView
        workspaceId={workspaceId}
        model={model}
        query={{ queryId: `${entity.key}:all`, modelDigest, search }}
        open={open}
      />
    </>
  );
}
