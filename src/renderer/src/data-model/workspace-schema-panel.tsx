/*
 * Shows a workspace's current model version, the open drafts with their reviews, and the version
 * history. A choice in the history goes up through `onChoose` into the panel's state and from
 * there into `useSchema`, which reads again for that version; the answer comes back down as
 * `selected`. Drafts and history share this one read, so the refresh after a step on a draft
 * renews both.
 */
import { AssistantButton } from "@renderer/content/assistant-button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Head } from "@renderer/kit/head";
import { Item, Items } from "@renderer/kit/item";
import { localTime } from "@renderer/util/local-time";
import type { SchemaState } from "@shared/records/schema-proposals";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { ModelTables } from "./model-tables";
import { SchemaProposalReview } from "./schema-proposal-review";
import { UnreadSchema } from "./unread-schema";
import { useSchema } from "./use-schema";

/** The record model of a workspace that can grow: its versions, and the changes proposed to it. */
export function WorkspaceSchemaPanel({ workspaceId }: { workspaceId: string }) {
  const { t } = useTranslation();
  // Undefined until a version is chosen, and the read then names none. The version is not part of
  // the read's key in `useSchema`; an effect there refreshes when it changes, so the panel can
  // stay as it is until the other version arrives.
  const [version, setVersion] = useState<number>();
  const state = useSchema(workspaceId, { version });
  const { value: schema, refresh } = state;
  return (
    <section className="grid gap-8" aria-label={t("schema.title")}>
      <div className="flex flex-wrap items-center gap-4">
        <p className="quiet min-w-0 flex-[1_1_16rem]">{t("schema.intro")}</p>
        <AssistantButton>{t("schema.discuss")}</AssistantButton>
      </div>
      {schema ? (
        <>
          <div>
            <Head
              title={t("schema.current", { version: schema.current.version })}
              line={t("schema.oneRelease")}
            />
            {schema.drafts.length === 0 && <p>{t("schema.noDrafts")}</p>}
          </div>
          {schema.drafts.map((proposal) => (
            <SchemaProposalReview
              key={`${proposal.id} ${proposal.revision}`}
              workspaceId={workspaceId}
              proposal={proposal}
              currentVersion={schema.current.version}
              refresh={refresh}
            />
          ))}
          <Disclosure title={t("schema.history")} defaultOpen>
            <VersionHistory schema={schema} onChoose={setVersion} />
          </Disclosure>
        </>
      ) : (
        <UnreadSchema {...state} />
      )}
    </section>
  );
}

interface VersionHistoryProps {
  schema: SchemaState;
  /**
   * Only asks for a version. Choosing the number that was asked for last leaves the state
   * unchanged and so starts no new read.
   */
  onChoose(version: number): void;
}

/** Every published version, and the tables of the one that is looked at. */
function VersionHistory({ schema, onChoose }: VersionHistoryProps) {
  const { t, i18n } = useTranslation();
  // The marked entry, the heading and the tables all follow `selected`, which is what was read,
  // and not the entry just clicked. They therefore agree with each other while another version is
  // on its way: after a click on 3 with 5 on display, all three stay at 5 until 3 has been read.
  const { versions, selected } = schema;
  return (
    <>
      <Items>
        {versions.map(({ version, title, actor, at }) => (
          <Item
            key={version}
            title={`${t("schema.version", { version })} · ${title}`}
            current={version === selected.version}
            onOpen={() => onChoose(version)}
          >
            <span className="small quiet">
              {actor} · {localTime(at, i18n.language)}
            </span>
          </Item>
        ))}
      </Items>
      <Head
        of="group"
        className="mt-6"
        title={t("schema.modelAt", { version: selected.version })}
        line={t("schema.historyHint")}
      />
      <ModelTables entities={selected.model.entities} provenance={selected.provenance} />
    </>
  );
}
