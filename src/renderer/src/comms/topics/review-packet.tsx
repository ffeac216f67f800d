/*
 * Shows one proposal and lets the user accept ticked changes, reject or defer it, or rewrite its
 * words. Decisions go out as "review" and rewritten words as "amend"; both run inside `run`, carry
 * `expected`, and end with `onSaved`. Rewritten words are kept under the owner and the packet id,
 * while ticks and the time to defer to live in the component alone.
 */
import { Button } from "@renderer/kit/button";
import { Field, TextArea } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { Toolbar } from "@renderer/kit/toolbar";
import { useAppStore } from "@renderer/store/app-store";
import { discardQuestion } from "@renderer/store/interface/confirm-slice";
import { useKeptState } from "@renderer/util/use-kept-state";
import { EARLIEST_DAY } from "@shared/util/calendar-day";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import * as z from "zod/mini";
import { Entries } from "./entries";
import { ProposedChange } from "./proposed-change";
import { changeTopics } from "./requests";
import { reworded, wordsOf } from "./topic-change";
import { type Proposal, type TopicVersion, utcTime } from "./topic-view";
import type { Topics } from "./topics";

/**
 * One text for each change, matched to it by position alone.
 */
const wordsSchema = z.array(z.string());

interface ReviewPacketProps {
  owner: string;
  packet: Proposal;
  /** The accepted version that they would change. */
  current: TopicVersion;
  disabled: boolean;
  run: Topics["run"];
  /**
   * Awaited inside `run`, so the work counts as finished only after this is done.
   */
  onSaved(): Promise<void>;
}

export function ReviewPacket({ owner, packet, current, disabled, run, onSaved }: ReviewPacketProps) {
  const { t } = useTranslation();
  /** Keys of changes, in the order of ticking. */
  const [selected, setSelected] = useState<string[]>([]);
  // As the field gives it, for example "2031-05-02T09:30". Such text runs from year to minute, so
  // comparing it with `EARLIEST_DAY` follows the order of time. It becomes UTC only when it is
  // sent.
  const [until, setUntil] = useState("");
  // Kept words have no keys, so their number must fit: three kept texts are given up when the
  // packet now has two changes.
  const { changes } = packet.payload;
  /** Of each change, while they are being rewritten. */
  const [words, setWords] = useKeptState(`comms:amendment:v1:${owner}:${packet.id}`, wordsSchema, (kept) =>
    kept.length === changes.length ? kept : null,
  );
  // Names the proposal and the accepted version that are on screen, which ties each request to
  // what the user has judged.
  const expected = {
    proposal_id: packet.id,
    expected_digest: packet.digest,
    expected_revision: current.digest,
  };

  async function toggleEditing() {
    // `words` is null while the editor is closed, so opening it asks nothing; closing asks only if
    // at least one text differs from the proposal.
    const isReworded = words && changes.some((change, at) => words[at] !== wordsOf(change));
    if (isReworded && !(await useAppStore.getState().requestConfirm(discardQuestion()))) return;
    // Takes the state as it is after the wait for the answer, not as it was at the click.
    setWords((last) => (last ? null : changes.map(wordsOf)));
    setSelected([]);
  }
  // Ticking adds to the end, which keeps the order: ticking a, c, b and then unticking c leaves a,
  // b.
  const tick = (key: string, isTicked: boolean) =>
    setSelected(isTicked ? [...selected, key] : selected.filter((other) => other !== key));
  // Makes the click handler for a decision. Ticks are sent only when accepting, a time only when
  // deferring; spreading `false` adds no field.
  const review = (decision: "accept" | "reject" | "defer") => () =>
    run(async () => {
      await changeTopics("review", {
        ...expected,
        decision,
        selected: decision === "accept" ? selected : [],
        ...(decision === "defer" && { until_at: utcTime(until) }),
      });
      // Not reached if the request throws, so a failed decision reports no save.
      await onSaved();
    });
  const amend = () =>
    run(async () => {
      // Sends every change in its `whole` form, also those whose words stayed the same. A missing
      // text falls back to the present words, but an emptied one is sent empty.
      const amended = changes.map((change, at) => reworded(change, words?.[at] ?? wordsOf(change)).whole);
      await changeTopics("amend", { ...expected, changes: amended });
      // Only after the request has succeeded, so that a failure leaves the rewritten words in
      // place for another try.
      setWords(() => null);
      await onSaved();
    });

  // Accepting is off while the editor is open: a review sends keys and no words, so the rewritten
  // texts would be left out.
  return (
    <section className="mb-10" aria-label={t("topics.proposedChange")}>
      <Head title={t("topics.proposedChange")}>
        <Button size="short" aria-pressed={words !== null} disabled={disabled} onClick={toggleEditing}>
          {t("topics.editPacket")}
        </Button>
      </Head>
      {words && (
        <div className="mb-5 grid gap-3">
          {words.map((text, position) => (
            <TextArea
              key={position}
              label={t("topics.correction")}
              value={text}
              onChange={({ target }) => setWords((last) => last?.with(position, target.value) ?? null)}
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
          disabled={disabled || words !== null || selected.length === 0}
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
          <Button disabled={disabled || until < EARLIEST_DAY} onClick={review("defer")}>
            {t("topics.defer")}
          </Button>
        </div>
      </Toolbar>
    </section>
  );
}
