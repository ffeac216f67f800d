/*
 * Shows one saved field with its origin and an editor, and offers the form for a new field. Points
 * and details share the same row, but `isPoint` sends them to different requests, because the
 * value of a point can only be replaced. Unsaved text is kept under keys made of the contact and
 * the field, so it can outlive the component. It is dropped after a successful save or when the
 * user closes the editor, and an edit is also dropped when the saved text beneath it has changed.
 */
import { Button } from "@renderer/kit/button";
import { Disclosure } from "@renderer/kit/disclosure";
import { Field, Labelled } from "@renderer/kit/field";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { keepText } from "@renderer/util/unsaved-text";
import { useKeptState } from "@renderer/util/use-kept-state";
import type { CommsRequest } from "@shared/comms/comms-request";
import { Plus } from "lucide-react";
import { type FormEvent, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import * as z from "zod/mini";
import { time } from "../times";
import type { CloudContactPoint, ContactField } from "./cloud-person";

const MAX_VALUE = 1_000;
const MAX_NEW_VALUE = 2_048;
const MAX_LABEL = 80;

/**
 * The first three are what `isPointKind` accepts, so they are added as points; the others become
 * details. The strings are sent as they stand and also serve as the option labels.
 */
const KINDS = ["email", "phone", "impp", "address", "website", "organization", "birthday", "note", "other"];

/**
 * The two shapes differ by key: a point has `value` and `labels`, a detail has `displayValue` and
 * `label`. The test looks for the key, so a point with an empty value is still a point.
 */
const isPoint = (item: ContactField): item is CloudContactPoint => "value" in item;
/**
 * Several labels become one editable text, such as "home, work", which `save` in the editor splits
 * again.
 */
const labelText = (item: ContactField) => (isPoint(item) ? item.labels.join(", ") : item.label);
const valueText = (item: ContactField) => (isPoint(item) ? item.value : item.displayValue);

/**
 * `toggleEditor` and `Editor` both append ":value" or ":label" to this. The suffixes must agree,
 * or giving up an edit would leave its text behind.
 */
const keyOf = (cloudId: string, fieldId: string) => `comms:contact-field:v1:${cloudId}:${fieldId}`;

interface ContactFieldRowProps {
  item: ContactField;
  cloudId: string;
  zone: string;
  busy: boolean;
  /** Sends one change; true once it is done and shown. */
  onChange(request: CommsRequest): Promise<boolean>;
  /** The value of a point can't be changed: another takes its place. */
  onReplacePoint(item: CloudContactPoint, value: string, labels: string[]): Promise<boolean>;
}

/** One address, number or other detail of a private cloud contact, and where it comes from. */
export function ContactFieldRow({ item, zone, ...rest }: ContactFieldRowProps) {
  const { t } = useTranslation();
  const [editing, setEditing] = useState(false);
  /** Another number each time that it is opened or given up. */
  const [edit, setEdit] = useState(0);
  const row = useRef<HTMLDivElement>(null);
  const { cloudId, busy, onChange } = rest;
  const { id, kind, sourceProvider, verification, sourceObservedAt, updatedAt, createdAt } = item;
  // Missing texts are empty strings, not undefined, hence `||`. The time is the first one filled:
  // observed, then updated, then created.
  const origin = [
    sourceProvider || t("commsPerson.ownerEntered"),
    verification || t("commsPerson.unverified"),
    time(sourceObservedAt || updatedAt || createdAt, zone),
  ];
  const remove = () =>
    onChange(
      isPoint(item)
        ? { kind: "cloudPointRetire", id: cloudId, pointId: id }
        : { kind: "cloudDetailRetire", id: cloudId, detailId: id },
    );
  // Opening leaves kept text alone, so an edit that was begun earlier comes back; closing clears
  // it.
  function toggleEditor() {
    setEditing(!editing);
    // The number is the key of `Editor`, so a new one mounts it afresh, and it starts from the
    // kept text or the saved one instead of its old state.
    setEdit(edit + 1);
    // `editing` still has the value from before the click, so false means that the editor is just
    // being opened.
    if (!editing) return;
    // Whoever closes it without saving gives it up.
    for (const part of ["value", "label"]) keepText(`${keyOf(cloudId, id)}:${part}`, null);
  }
  // Runs after a save. The form is about to be hidden and would take the focus with it, so the
  // focus moves to the first button of the row, but only if it was inside the row; otherwise the
  // user has moved on.
  function closeEditor() {
    setEditing(false);
    const { current } = row;
    if (current?.contains(document.activeElement)) current.querySelector("button")?.focus();
  }
  return (
    <div ref={row}>
      <p className="wrap-anywhere">
        <span className="quiet">{kind}</span> {valueText(item)}
      </p>
      <Disclosure
        variant="slight"
        title={[labelText(item), t("commsPerson.details")].filter(Boolean).join(" · ")}
      >
        <p className="small quiet wrap-anywhere">{origin.filter(Boolean).join(" · ")}</p>
      </Disclosure>
      <Toolbar className="-ml-2.5 gap-0">
        {(isPoint(item) || !sourceProvider) && (
          <Button variant="bare" size="short" disabled={busy} aria-expanded={editing} onClick={toggleEditor}>
            {t("commsPerson.edit")}
          </Button>
        )}
        <Button variant="bare" size="short" disabled={busy} onClick={remove}>
          {t("commsPerson.remove")}
        </Button>
      </Toolbar>
      <Editor key={edit} item={item} hidden={!editing} onSaved={closeEditor} {...rest} />
    </div>
  );
}

/**
 * `from` is the saved text that the edit was based on, and `text` is what the user has made of it.
 */
const begunText = z.object({ text: z.string(), from: z.string() });

/** A saved text as the user edits it. What was begun and left is given up once another text has been saved. */
function useBegunText(key: string, saved: string) {
  const [edit, change] = useKeptState(key, begunText, (kept) => (kept.from === saved ? kept : null));
  // `last` is spread after `from`, so further typing keeps the first base. With "Ann" saved,
  // typing "Anna" gives from "Ann", text "Anna"; typing back to "Ann" gives null, so nothing is
  // left to keep.
  const type = (text: string) => change((last) => (text === saved ? null : { from: saved, ...last, text }));
  /** What was typed since then stays. */
  const finish = (sent: string) =>
    change((last) => (last && last.text !== sent ? { text: last.text, from: sent } : null));
  // `??` lets an emptied input stay empty; only the lack of an edit falls back to the saved text.
  return [edit?.text ?? saved, type, finish] as const;
}

interface EditorProps extends Omit<ContactFieldRowProps, "zone"> {
  hidden: boolean;
  onSaved(): void;
}

function Editor({ item, cloudId, busy, hidden, onChange, onReplacePoint, onSaved }: EditorProps) {
  const { t } = useTranslation();
  const key = keyOf(cloudId, item.id);
  const [value, setValue, finishValue] = useBegunText(`${key}:value`, valueText(item));
  const [label, setLabel, finishLabel] = useBegunText(`${key}:label`, labelText(item));
  const isIncomplete = !isPoint(item) && !value.trim();

  function save(): Promise<boolean> {
    const { id } = item;
    if (!isPoint(item)) {
      const change = { label, displayValue: value, valueJson: { value } };
      return onChange({ kind: "cloudDetailPatch", id: cloudId, detailId: id, ...change });
    }
    // Accepts the ordinary and the full-width comma: "home, work，" becomes "home" and "work", and
    // empty parts fall away.
    const labels = label
      .split(/[,，]/)
      .map((each) => each.trim())
      .filter(Boolean);
    // With the value unchanged only the labels are patched and the point keeps its id. Any other
    // value adds a new point and retires the old one.
    return value.trim() === item.value
      ? onChange({ kind: "cloudPointPatch", id: cloudId, pointId: id, labels })
      : onReplacePoint(item, value, labels);
  }

  // A failed save returns before anything is cleared, so the editor stays open with its text.
  async function submit(event: FormEvent) {
    event.preventDefault();
    if (busy || isIncomplete || !(await save())) return;
    // `value` and `label` are those of the render that was submitted. If "Anna" was sent and the
    // input says "Annab" by now, "Annab" stays as an edit based on "Anna".
    finishValue(value);
    finishLabel(label);
    onSaved();
  }
  return (
    <form hidden={hidden} onSubmit={submit}>
      <div className="grid gap-3 py-2">
        <Field
          label={t("commsPerson.fieldValue")}
          maxLength={MAX_VALUE}
          value={value}
          onChange={(event) => setValue(event.target.value)}
        />
        <Field
          label={t("commsPerson.fieldLabel")}
          maxLength={MAX_LABEL}
          value={label}
          onChange={(event) => setLabel(event.target.value)}
        />
        <Button type="submit" className="justify-self-start" disabled={busy || isIncomplete}>
          {t("commsPerson.save")}
        </Button>
      </div>
    </form>
  );
}

const newField = z.object({ kind: z.string(), value: z.string(), label: z.string() });
const EMPTY = { kind: "email", value: "", label: "" };

/**
 * `onAdd` has to report a failure as false. If it rejected, `submit` would stop before it restores
 * the typed text.
 */
interface AddFieldProps {
  /** Whose it will be. What is typed is kept with them: the user may look something up in a conversation. */
  cloudId?: string;
  busy: boolean;
  /** True once it is saved. */
  onAdd(kind: string, value: string, label: string): Promise<boolean>;
}

export function AddField({ cloudId = "", busy, onAdd }: AddFieldProps) {
  const { t } = useTranslation();
  const key = `comms:new-contact-field:v1:${cloudId}`;
  // A kind without words is forgotten: the next detail would get it unseen.
  const [typed, type] = useKeptState(key, newField, (kept) =>
    (kept.value + kept.label).trim() ? kept : null,
  );
  const { kind, value, label } = typed ?? EMPTY;
  // Merges one change over what is typed at that moment, with `EMPTY` filling in when nothing is.
  // An empty change thus writes the present text again.
  const write = (change: Partial<typeof EMPTY>) => type((last) => ({ ...EMPTY, ...last, ...change }));

  async function submit(event: FormEvent) {
    event.preventDefault();
    if (busy || !value.trim()) return;
    // Whoever comes back meanwhile would add it a second time.
    keepText(key, null);
    const isAdded = await onAdd(kind, value.trim(), label.trim());
    // After a failure the present text is written back, since the kept copy was dropped before
    // sending. After a success only the kind stays, ready for another field of that kind.
    write(isAdded ? { value: "", label: "" } : {});
    if (isAdded) keepText(key, null);
  }
  return (
    <form className="grid gap-4" onSubmit={submit}>
      <Labelled label={t("commsPerson.fieldType")}>
        {(control) => (
          <Select
            className="w-full"
            value={kind}
            options={KINDS.map((each) => ({ value: each, label: each }))}
            onChange={(chosen) => write({ kind: chosen })}
            data-autofocus
            {...control}
          />
        )}
      </Labelled>
      <Field
        label={t("commsPerson.fieldValue")}
        maxLength={MAX_NEW_VALUE}
        value={value}
        onChange={(event) => write({ value: event.target.value })}
      />
      <Field
        label={t("commsPerson.fieldLabel")}
        placeholder={t("commsPerson.fieldLabel")}
        maxLength={MAX_LABEL}
        value={label}
        onChange={(event) => write({ label: event.target.value })}
      />
      <Button
        type="submit"
        variant="primary"
        icon={Plus}
        className="justify-self-end"
        disabled={busy || !value.trim()}
      >
        {t("commsPerson.add")}
      </Button>
    </form>
  );
}
