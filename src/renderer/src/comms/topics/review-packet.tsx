import { Button } from "@renderer/kit/button";
import { Field, TextArea } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Entries } from "./entries";
import { ProposedChange } from "./proposed-change";
import { changeTopics } from "./requests";
import { reworded, type TopicChange, wordsOf } from "./topic-change";
import { type Proposal, type TopicVersion, utcTime } from "./topic-view";
import type { Topics } from "./topics";

interface ReviewPacketProps {
  packet: Proposal;
  /** The accepted version that they would change. */
  current: TopicVersion;
  disabled: boolean;
  run: Topics["run"];
  onSaved(): Promise<void>;
}

export function ReviewPacket({ packet, current, disabled, run, onSaved }: ReviewPacketProps) {
  const { t } = useTranslation();
  /** Keys of changes, in the order of ticking. */
  const [selected, setSelected] = useState<string[]>([]);
  const [until, setUntil] = useState("");
  /** The changes in the user's words, while they are being rewritten. */
  const [edited, setEdited] = useState<TopicChange[] | null>(null);
  const { changes } = packet.payload;
  const expected = {
    proposal_id: packet.id,
    expected_digest: packet.digest,
    expected_revision: current.digest,
  };

  function toggleEditing() {
    setEdited(edited ? null : changes);
    setSelected([]);
  }
  const tick = (key: string, isTicked: boolean) =>
    setSelected(isTicked ? [...selected, key] : selected.filter((other) => other !== key));
  const review = (decision: "accept" | "reject" | "defer") => () =>
    run(async () => {
      await changeTopics("review", {
        ...expected,
        decision,
        selected: decision === "accept" ? selected : [],
        ...(decision === "defer" && { until_at: utcTime(until) }),
      });
      await onSaved();
    });
  const amend = () =>
    run(async () => {
      await changeTopics("amend", { ...expected, changes: edited?.map(({ whole }) => whole) });
      await onSaved();
    });

  return (
    <section className="mb-10" aria-label={t("topics.proposedChange")}>
      <Head title={t("topics.proposedChange")}>
        <Button size="short" aria-pressed={edited !== null} disabled={disabled} onClick={toggleEditing}>
          {t("topics.editPacket")}
        </Button>
      </Head>
      {edited && (
        <div className="mb-5 grid gap-3">
          {edited.map((change, position) => (
            <TextArea
              key={position}
              label={t("topics.correction")}
              value={wordsOf(change)}
              onChange={({ target }) =>
                setEdited(
                  edited.map((other, at) => (at === position ? reworded(other, target.value) : other)),
                )
              }
            />
          ))}
          <Toolbar>
            <Button variant="primary" disabled={disabled} onClick={amend}>
              {t("topics.saveAmendment")}
            </Button>
          </Toolbar>
        </div>
      )}
      <Entries>
        {changes.map((change, index) => (
          <ProposedChange
            key={change.key || index}
            change={change}
            current={current}
            isTicked={selected.includes(change.key)}
            disabled={disabled}
            onTick={(isTicked) => tick(change.key, isTicked)}
          />
        ))}
      </Entries>
      <p className="small quiet my-3">{t("topics.selectionHelp")}</p>
      <Toolbar className="items-end">
        <Button
          variant={selected.length > 0 ? "primary" : undefined}
          disabled={disabled || edited !== null || selected.length === 0}
          onClick={review("accept")}
        >
          {t("topics.acceptSelected")}
        </Button>
        <Button disabled={disabled} onClick={review("reject")}>
          {t("topics.reject")}
        </Button>
        <div className="end flex items-end gap-2">
          <Field
            type="datetime-local"
            short
            label={t("topics.deferUntil")}
            value={until}
            onChange={(event) => setUntil(event.target.value)}
          />
          <Button disabled={disabled || !until} onClick={review("defer")}>
            {t("topics.defer")}
          </Button>
        </div>
      </Toolbar>
    </section>
  );
}
