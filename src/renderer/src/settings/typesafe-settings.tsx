/*
 * Shows whether a key and the skill are in place, and lets the user save, remove, install or
 * update them. The status is loaded once on mount and then replaced by what each successful action
 * returns, so both rows draw from the same object. They hand their work to a shared run function,
 * which lets one action through at a time and collects failures in one notice. The typed key stays
 * in KeyRow until it is saved.
 */
import { useCopilotStore } from "@renderer/content/copilot-store";
import { Button } from "@renderer/kit/button";
import { Field } from "@renderer/kit/field";
import { onFirstClick } from "@renderer/kit/first-click";
import { IconButton } from "@renderer/kit/icon-button";
import { Notice } from "@renderer/kit/notice";
import { SettingRow } from "@renderer/kit/setting-row";
import { Waiting } from "@renderer/kit/waiting";
import { formatIpcError } from "@renderer/util/ipc-error";
import { openExternal } from "@renderer/util/open-external";
import type { TypeSafeStatus } from "@shared/packages/typesafe";
import { Check, Download, ExternalLink, KeyRound, Trash2 } from "lucide-react";
import { type FormEvent, type RefObject, useEffect, useState } from "react";
import { useTranslation } from "react-i18next";

type Action = "save-key" | "clear-key" | "install-skill" | "remove-skill";

/**
 * Each name is both a key of status.links and the end of a translation key, so a new one must
 * exist in both.
 */
const LINKS = ["apiKeys", "introduction", "agentSkill"] as const;

/** By which the page's own Save also saves a key that is typed. */
type KeyForm = RefObject<HTMLFormElement | null>;

interface RowProps {
  status: TypeSafeStatus;
  running: Action | null;
  /**
   * The work comes as a function and not as a promise, so that nothing has started yet if the
   * action is turned down.
   */
  run(action: Action, work: () => Promise<TypeSafeStatus>): void;
}

/** The key goes to the host and never comes back: the page only learns that there is one. */
export function TypeSafeSettings({ keyForm }: { keyForm: KeyForm }) {
  const { t } = useTranslation();
  const [status, setStatus] = useState<TypeSafeStatus | null>(null);
  const [running, setRunning] = useState<Action | null>(null);
  const [error, setError] = useState<string | null>(null);
  const fail = (failure: unknown) => setError(formatIpcError(failure));

  // void makes the effect return undefined; otherwise React would get the promise where it expects
  // a cleanup function.
  useEffect(() => void oruDesktop.typesafe.status().then(setStatus, fail), []);

  async function run(action: Action, work: () => Promise<TypeSafeStatus>) {
    // A second action is dropped, not queued. Disabled buttons alone wouldn't ensure this, since
    // the page's Save can submit the key form while another action runs.
    if (running) return;
    setError(null);
    setRunning(action);
    // Because fail is the second argument of then, a rejected action doesn't throw here and the
    // lines below still run. Otherwise running would stay set and block further actions. After a
    // failure the previous status stays on show.
    await work().then(setStatus, fail);
    // Rises after each finished action, whether or not it succeeded and whether it concerned the
    // key or the skill.
    useCopilotStore.setState(({ savedKeys }) => ({ savedKeys: savedKeys + 1 }));
    setRunning(null);
  }

  const errorBox = error !== null && <Notice variant="bad">{error}</Notice>;
  // Without a first status there is nothing to draw the rows from, so a failed load shows only its
  // error. Later errors appear above the rows, which stay.
  if (!status) return errorBox || <Waiting>{t("common.loading")}</Waiting>;
  return (
    <div className="grid gap-3">
      <p className="small quiet">{t("settings.typesafe.intro")}</p>
      {errorBox}
      <div className="min-w-0">
        <KeyRow keyForm={keyForm} status={status} running={running} run={run} />
        <SkillRow status={status} running={running} run={run} />
      </div>
      <div className="lineup wraps">
        {LINKS.map((link) => (
          <Button
            key={link}
            size="short"
            icon={ExternalLink}
            onClick={() => openExternal(status.links[link])}
          >
            {t(`settings.typesafe.links.${link}`)}
          </Button>
        ))}
      </div>
    </div>
  );
}

/** The button of the running action shows a spinner and keeps the focus; the others are off. */
function buttonState(action: Action, running: Action | null) {
  // While "save-key" runs, its button is busy but not disabled, and the "clear-key" one is
  // disabled but not busy. With null, neither applies to either.
  return { busy: running === action, disabled: running !== null && running !== action };
}

/**
 * Shows either the saved key's line with its remove button or the form for a new key, never both.
 * The draft belongs to the row and not to the form, so it has to be cleared by hand after a save.
 */
function KeyRow({ keyForm, status, running, run }: RowProps & { keyForm: KeyForm }) {
  const { t } = useTranslation();
  const [draft, setDraft] = useState("");
  const label = t("settings.typesafe.apiKey.label");

  function submit(event: FormEvent) {
    // Keeps the browser from submitting the form itself, which would reload the page.
    event.preventDefault();
    // The page's Save submits this form even if nothing was typed, so a blank draft ends here
    // without an error.
    if (!draft.trim()) return;
    run("save-key", async () => {
      const reply = await oruDesktop.typesafe.saveKey(draft);
      // A refused key arrives as a reply and not as a rejection. Throwing brings it to the same
      // notice as other failures and skips the clearing below, so the typed text stays for
      // correction.
      if (!reply.ok) throw new Error(t("settings.typesafe.apiKey.invalid"));
      setDraft("");
      return reply.status;
    });
  }

  // In the submit button the later spread wins: a blank draft disables it even when nothing runs,
  // and otherwise the spread adds nothing and buttonState decides. The environment note has its
  // own flag, so it can show with or without a saved key.
  return (
    <SettingRow stacked label={label}>
      <div className="grid gap-2">
        {status.savedKey ? (
          <div className="lineup">
            <Check className="icon good" />
            <p className="fill" role="status">
              {t("settings.typesafe.apiKey.saved")}
            </p>
            <Button
              icon={Trash2}
              {...buttonState("clear-key", running)}
              onClick={onFirstClick(() => run("clear-key", () => oruDesktop.typesafe.clearKey()))}
            >
              {t("settings.typesafe.apiKey.remove")}
            </Button>
          </div>
        ) : (
          <form ref={keyForm} className="lineup" onSubmit={submit}>
            <Field
              short
              className="fill"
              type="password"
              spellCheck={false}
              aria-label={label}
              placeholder={t("settings.typesafe.apiKey.placeholder")}
              value={draft}
              onChange={(event) => setDraft(event.target.value)}
            />
            <Button
              type="submit"
              icon={KeyRound}
              {...buttonState("save-key", running)}
              {...(!draft.trim() && { disabled: true })}
            >
              {t("settings.typesafe.apiKey.save")}
            </Button>
          </form>
        )}
        {status.environmentKey && <p className="small warn">{t("settings.typesafe.apiKey.environment")}</p>}
        <p className="small quiet">{t("settings.typesafe.apiKey.nextSession")}</p>
      </div>
    </SettingRow>
  );
}

function SkillRow({ status, running, run }: RowProps) {
  const { t } = useTranslation();
  const { state, installedVersion, pinnedVersion, directory } = status.skill;
  const installed = state === "installed";
  // All three texts are built and one is picked by state, so a further state would need an entry
  // here.
  const stateText = {
    installed: t("settings.typesafe.skill.installed", { version: installedVersion }),
    "installed-elsewhere": t("settings.typesafe.skill.installedElsewhere"),
    "not-installed": t("settings.typesafe.skill.notInstalled"),
  }[state];

  // The download button depends on the versions being different, not on which is newer. With 1.2
  // installed and 1.3 pinned it offers the update to 1.3 beside the remove button; with 1.3
  // installed only remove is left. A skill that is installed elsewhere gets neither button.
  return (
    <SettingRow
      label={t("settings.typesafe.skill.label")}
      hint={
        <>
          <span role="status">{stateText}</span>
          <span className="block wrap-anywhere">{t("settings.typesafe.skill.location", { directory })}</span>
        </>
      }
    >
      {state !== "installed-elsewhere" && installedVersion !== pinnedVersion && (
        <Button
          icon={Download}
          {...buttonState("install-skill", running)}
          onClick={onFirstClick(() => run("install-skill", () => oruDesktop.typesafe.installSkill()))}
        >
          {installed
            ? t("settings.typesafe.skill.update", { version: pinnedVersion })
            : t("settings.typesafe.skill.install")}
        </Button>
      )}
      {installed && (
        <IconButton
          icon={Trash2}
          label={t("settings.typesafe.skill.remove")}
          {...buttonState("remove-skill", running)}
          onClick={onFirstClick(() => run("remove-skill", () => oruDesktop.typesafe.removeSkill()))}
        />
      )}
    </SettingRow>
  );
}
