/*
 * Draws the list in which the user records, disables and resets keyboard shortcuts. The bindings
 * belong to the caller: a change goes out through `onChange` as a complete new map, and nothing
 * here stores it. A row turns a key press into a binding and hands it up; the parent tests it
 * together with the other bindings, then either passes it on or holds it as a refusal, which goes
 * back down to that row. The row learns from the returned boolean whether to let go of the focus,
 * and focus is what starts and ends recording.
 */
import { Button } from "@renderer/kit/button";
import { isImeComposing } from "@renderer/kit/ime-composing";
import { KeyCap } from "@renderer/kit/key-cap";
import { Notice } from "@renderer/kit/notice";
import { useEscape } from "@renderer/kit/use-escape";
import { captureShortcut } from "@shared/shortcuts/capture-shortcut";
import {
  DEFAULT_KEYBOARD_SHORTCUTS,
  type KeyboardShortcuts,
  SHORTCUT_ACTIONS,
  type ShortcutAction,
  shortcutProblem,
} from "@shared/shortcuts/keyboard-shortcuts";
import { formatShortcut } from "@shared/shortcuts/shortcut-binding";
import { type KeyboardEvent, useId, useRef, useState } from "react";
import { useTranslation } from "react-i18next";
import styles from "./shortcut-settings.module.css";
import { ACTION_LABELS, paletteHint, problemText, refusalText, type ShortcutRefusal } from "./shortcut-texts";

/**
 * Pressing Ctrl+K sends a keydown for Control first. Without this list that first press would be
 * taken for the whole attempt.
 */
const LONE_MODIFIERS = ["Control", "Meta", "Alt", "Shift"];

interface ShortcutSettingsProps {
  value: KeyboardShortcuts;
  onChange(shortcuts: KeyboardShortcuts): void;
}

export function ShortcutSettings({ value, onChange }: ShortcutSettingsProps) {
  const { t } = useTranslation();
  const { platform } = oruDesktop.system;
  // One refusal serves the whole list. It carries its action, so that only the row of that action
  // shows it, and a newer one replaces it.
  const [refusal, setRefusal] = useState<ShortcutRefusal | null>(null);
  // Concerns the bindings already in `value`, unlike a refusal, whose binding never got there. It
  // is worked out anew at each render.
  const problem = shortcutProblem(value, platform);

  // Recording, disabling and resetting all end here, so a message about an earlier press does not
  // outlast the change.
  function change(shortcuts: KeyboardShortcuts): void {
    setRefusal(null);
    onChange(shortcuts);
  }

  // Tries the binding in a copy of the map, since a clash shows only beside the other actions.
  // With a problem, `onChange` is not called and the old binding stays. A null binding is refused
  // as "invalid" without a test; disabling, which does store null, goes through `change` instead.
  function record(action: ShortcutAction, binding: string | null): boolean {
    const candidate = { ...value, [action]: binding };
    const problem = binding ? shortcutProblem(candidate, platform) : ({ kind: "invalid", action } as const);
    if (problem) setRefusal({ action, binding, problem });
    else change(candidate);
    return !problem;
  }

  return (
    <div className="grid gap-3">
      <p className="small quiet">{t("settings.shortcuts.description")}</p>
      <ul>
        {SHORTCUT_ACTIONS.map((action) => (
          <ShortcutRow
            key={action}
            label={t(ACTION_LABELS[action])}
            binding={value[action]}
            hint={action === "commandPalette" ? paletteHint(t, value) : null}
            refusal={refusal?.action === action ? refusalText(t, refusal) : null}
            onRecord={(binding) => record(action, binding)}
            onDisable={() => change({ ...value, [action]: null })}
            onClearRefusal={() => setRefusal(null)}
          />
        ))}
      </ul>
      {problem && <Notice variant="bad">{problemText(t, problem)}</Notice>}
      <div>
        <Button size="short" onClick={() => change({ ...DEFAULT_KEYBOARD_SHORTCUTS })}>
          {t("settings.shortcuts.reset")}
        </Button>
      </div>
    </div>
  );
}

interface ShortcutRowProps {
  label: string;
  binding: string | null;
  hint: string | null;
  /**
   * Already worded for the user; null when the last refused press was not made in this row.
   */
  refusal: string | null;
  /** Whether the press was taken. Null stands for one that is no combination. */
  onRecord(binding: string | null): boolean;
  onDisable(): void;
  onClearRefusal(): void;
}

function ShortcutRow({
  label,
  binding,
  hint,
  refusal,
  onRecord,
  onDisable,
  onClearRefusal,
}: ShortcutRowProps) {
  const { t } = useTranslation();
  const { platform } = oruDesktop.system;
  const id = useId();
  const field = useRef<HTMLInputElement>(null);
  const [recording, setRecording] = useState(false);
  const shown = binding ? formatShortcut(binding, platform) : t("settings.shortcuts.disabled");

  // Leaves the field with the old binding untouched. The blur ends the recording through `onBlur`.
  useEscape(() => {
    onClearRefusal();
    field.current?.blur();
  }, recording);

  function onKeyDown(event: KeyboardEvent): void {
    // Tab keeps its usual effect, so the keyboard can still leave the field; it can't be recorded
    // here.
    if (event.key === "Tab") return;
    // From here on the press is consumed, even if the next check ignores it: it neither types into
    // the field nor reaches React handlers further up.
    event.preventDefault();
    event.stopPropagation();
    if (event.repeat || isImeComposing(event) || LONE_MODIFIERS.includes(event.key)) return;
    // Only a press that was taken gives up the focus. After a refusal the field goes on recording,
    // so the user can try another combination at once.
    if (onRecord(captureShortcut(event.nativeEvent, platform))) field.current?.blur();
  }

  return (
    <li className={styles.shortcut}>
      <label htmlFor={id}>{label}</label>
      <KeyCap
        ref={field}
        id={id}
        data-shortcut-recorder
        value={recording ? t("settings.shortcuts.pressKeys") : shown}
        unset={!binding}
        aria-invalid={refusal !== null}
        aria-describedby={refusal ? `${id}-refusal` : hint ? `${id}-hint` : undefined}
        onFocus={() => {
          // Recording follows the focus alone, so a click and a Tab into the field start it alike.
          // The prompt to press keys then takes the place of the binding.
          setRecording(true);
          onClearRefusal();
        }}
        onBlur={() => setRecording(false)}
        onKeyDown={onKeyDown}
      />
      <Button
        variant="bare"
        size="short"
        aria-label={t("settings.shortcuts.disableAction", { action: label })}
        disabled={!binding}
        onClick={onDisable}
      >
        {t("settings.shortcuts.disable")}
      </Button>
      {hint && (
        <p id={`${id}-hint`} className="hint">
          {hint}
        </p>
      )}
      {refusal && (
        <p id={`${id}-refusal`} className="hint bad" role="alert">
          {refusal}
        </p>
      )}
    </li>
  );
}
