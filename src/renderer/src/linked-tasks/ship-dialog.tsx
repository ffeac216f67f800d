/*
 * Collects a commit message, and a title and description where a pull request would be opened, and
 * ships the chosen repositories of a linked task with them in one request to the host. What is
 * typed and what is ticked are held as kept state under keys made from the workspace's id, until a
 * ship ends without a failure. The reply is merged with the results of earlier tries. If a
 * repository failed, the form stays and offers a retry; otherwise a view of the results with a
 * close button replaces it. Which workspaces failed is remembered outside the component, so that
 * it outlives the dialog.
 */
import { NewFiles } from "@renderer/git/conveyor/new-files";
import { Button } from "@renderer/kit/button";
import { Checkbox } from "@renderer/kit/checkbox";
import { DialogBox, DialogOverlay } from "@renderer/kit/dialog";
import { Field, TextArea } from "@renderer/kit/field";
import { FormDialog } from "@renderer/kit/form-dialog";
import { Notice } from "@renderer/kit/notice";
import { useAppStore } from "@renderer/store/app-store";
import { quietly } from "@renderer/store/quietly";
import { withGitOperation } from "@renderer/store/workspaces/git-operation";
import { refreshLinkedRepos, useLinkedRepos } from "@renderer/store/workspaces/panel-root";
import { keepText } from "@renderer/util/unsaved-text";
import { useAction } from "@renderer/util/use-action";
import { useKeptState } from "@renderer/util/use-kept-state";
import { GIT_COMMIT_MESSAGE_CONFIG } from "@shared/git/types";
import type { RepoShipResult } from "@shared/linked-tasks/ship";
import { hasSomethingToShip, type LinkedRepoStatus } from "@shared/workspaces/linked-task";
import { isMidTurn } from "@shared/workspaces/session-runtime";
import type { WorkspaceRecord } from "@shared/workspaces/workspace";
import { Upload } from "lucide-react";
import { memo, useCallback, useState } from "react";
import { useTranslation } from "react-i18next";
import * as z from "zod/mini";
import { RepositoryWords } from "./repository-words";
import { ShipResults, withEarlierResults } from "./ship-results";

/**
 * `newFiles` holds the paths of untracked files the user ticked, not all that the repository has.
 */
const choiceSchema = z.object({ included: z.boolean(), newFiles: z.array(z.string()) });
type Choice = z.infer<typeof choiceSchema>;
/** By repository. */
const choicesSchema = z.array(z.tuple([z.string(), choiceSchema]));

/**
 * A repository takes part until it is unticked, but its new files stay out until each is ticked.
 * Being one shared object, it also keeps the `choice` prop equal between renders, which the
 * memoized rows rely on.
 */
const UNTOUCHED: Choice = { included: true, newFiles: [] };

const textsSchema = z.object({
  message: z.string(),
  /** Until the user writes one, the message's first line. */
  title: z.optional(z.string()),
  body: z.string(),
});
type ShipTexts = z.infer<typeof textsSchema>;

/** Workspaces whose last ship failed: there may be nothing left but to link the pull requests. */
const failedShips = new Set<string>();

/**
 * "missing" and "unchanged" don't count as failures, so a ship that ends with just these still
 * closes the form.
 */
const hasFailed = (results: RepoShipResult[]) => results.some(({ outcome }) => outcome === "failed");

/** Where one is open, a ship only adds to it. */
function opensPullRequest(
  { exists, pullRequestUrl, changedFiles, newFiles, unshipped }: LinkedRepoStatus,
  choice: Choice,
): boolean {
  // `changedFiles` counts the new files too. With 3 changed and 2 of them new, one tracked file is
  // left and there is a commit in any case; with 2 and 2, there is one only if a new file was
  // ticked.
  const commits = changedFiles > newFiles.length || newFiles.some((path) => choice.newFiles.includes(path));
  // Work committed earlier but not yet shipped is enough for a pull request, even with nothing to
  // commit now. An undefined `unshipped` counts as no.
  return exists && !pullRequestUrl && (commits || unshipped === true);
}

interface ShipDialogProps {
  workspace: WorkspaceRecord;
  onClose(): void;
}

/** After a failure it keeps all that was entered: the host takes only the steps that are left. */
export function ShipDialog({ workspace, onClose }: ShipDialogProps) {
  const { t } = useTranslation();
  const repos = useLinkedRepos((linked) => linked[workspace.id]) ?? [];
  // The dialog can stay open while another workspace is active. The heading then names its
  // workspace, and the warning about the unsaved editor, which belongs to the active one, is left
  // out.
  const inFront = useAppStore((state) => state.activeWorkspace?.id === workspace.id);
  const unsavedFile = useAppStore((state) => (state.editorDirty ? state.previewTarget?.name : undefined));
  const textsKey = `oru-desktop.ship:${workspace.id}`;
  const [written, setWritten] = useKeptState<ShipTexts>(textsKey, textsSchema, (kept) => kept);
  // Nothing is written until the first edit; up to then the workspace's name serves as the
  // message.
  const texts = written ?? { message: workspace.name, body: "" };
  const choicesKey = `${textsKey}:choices`;
  // Kept as a list of pairs, and made into a map below for looking up by name.
  const [chosen, setChosen] = useKeptState<[string, Choice][]>(choicesKey, choicesSchema, (kept) => kept);
  const choices = new Map(chosen);
  const [results, setResults] = useState<RepoShipResult[]>();
  const { busy, failure, run } = useAction();
  const agentWorking = useAppStore(({ sessionRuntimes }) =>
    Object.values(sessionRuntimes).some(
      (runtime) => runtime.workspaceId === workspace.id && isMidTurn(runtime),
    ),
  );
  // Starts from the latest list, not the one of this render, so that two quick changes don't undo
  // each other. Its identity has to stay stable, or every memoized row would render again on each
  // keystroke.
  const choose = useCallback(
    (name: string, choice: Choice) => setChosen((others) => [...new Map(others).set(name, choice)]),
    [setChosen],
  );

  // The first edit also stores the defaults shown beside it. A title that wasn't typed is absent
  // from them and so goes on following the message.
  const write = (changed: Partial<ShipTexts>) => setWritten((last) => ({ ...(last ?? texts), ...changed }));

  const { message, body } = texts;
  // The message "Fix cart\n\nRounds totals" gives the title "Fix cart". A title the user emptied
  // stays empty, as `??` replaces only an undefined one.
  const title = texts.title ?? message.trim().split("\n", 1)[0] ?? "";
  const choiceOf = (name: string) => choices.get(name) ?? UNTOUCHED;
  const included = repos.filter(({ name }) => choiceOf(name).included);
  const names = included.map(({ name }) => name);
  // After a failed ship the status may show nothing to ship although a step is left, so the check
  // is skipped for such a workspace and a retry stays possible.
  const hasNothing = !failedShips.has(workspace.id) && !hasSomethingToShip(included);
  const asksForTitle = included.some((repo) => opensPullRequest(repo, choiceOf(repo.name)));
  // An empty title matters only while an included repository would open a pull request, which is
  // also when its field is shown.
  const missingTitle = title.trim() || !asksForTitle ? undefined : t("conveyor.errors.prTitleRequired");
  const missingText = message.trim() ? missingTitle : t("conveyor.errors.commitMessageRequired");
  // One reason is shown at a time: nothing to ship comes before a missing message, and that before
  // a missing title. Any of them blocks the submit button.
  const missing = hasNothing ? t("repoSets.ship.nothing") : missingText;
  const heading = inFront ? t("repoSets.ship.title") : `${t("repoSets.ship.title")} · ${workspace.name}`;
  const idleLabel = results ? "repoSets.ship.retry" : "repoSets.ship.submit";

  // If the request itself rejects, nothing below it runs: the earlier results, the remembered
  // failure and the kept entries stay as they were.
  async function ship() {
    // Has an entry for each included repository, an empty list where no new file was ticked; those
    // left out appear neither here nor in `repos`.
    const newFiles = Object.fromEntries(names.map((name) => [name, choiceOf(name).newFiles]));
    const request = { message: message.trim(), title: title.trim(), body, newFiles, repos: names };
    const reply = await withGitOperation(() => oruDesktop.linkedTask.ship(workspace.id, request));
    // The merged list is stored, not the bare reply, so that a repository shipped in the first try
    // still counts as shipped in the third.
    const all = withEarlierResults(reply.repos, results);
    if (hasFailed(all)) failedShips.add(workspace.id);
    else {
      // Both keys have to go together with the mark, or the next ship of this workspace would
      // start with the old message and choices.
      failedShips.delete(workspace.id);
      keepText(textsKey, null);
      keepText(choicesKey, null);
    }
    setResults(all);
    // The bar, which would read them, may have gone meanwhile.
    void quietly(refreshLinkedRepos(workspace.id));
  }

  if (results && !hasFailed(results)) {
    const close = (
      <Button variant="primary" data-autofocus onClick={onClose}>
        {t("common.close")}
      </Button>
    );
    return (
      <DialogOverlay top onDismiss={onClose}>
        <DialogBox prompt={heading} onCancel={onClose} actions={close}>
          <ShipResults results={results} />
        </DialogBox>
      </DialogOverlay>
    );
  }

  return (
    <FormDialog
      firm
      top
      title={heading}
      line={t("repoSets.ship.intro")}
      closeLabel={t("repoSets.dialog.closeAriaLabel")}
      submitLabel={t(busy ? "repoSets.ship.shipping" : idleLabel)}
      submitIcon={Upload}
      submitTooltip={missing}
      busy={busy}
      locked={busy}
      invalid={missing !== undefined || names.length === 0 || (agentWorking && !busy)}
      failure={failure}
      onSubmit={() => run(ship)}
      onClose={onClose}
    >
      {agentWorking && <Notice variant="warn">{t("repoSets.ship.errors.agentWorking")}</Notice>}
      {hasNothing && !agentWorking && <Notice>{t("repoSets.ship.nothing")}</Notice>}
      {inFront && unsavedFile && (
        <Notice variant="warn">{t("repoSets.ship.unsavedEditor", { fileName: unsavedFile })}</Notice>
      )}
      <fieldset className="grid grid-cols-1 gap-2">
        <legend className="label">{t("repoSets.ship.repositoriesLabel")}</legend>
        {repos.map((repo) => (
          <RepositoryChoice key={repo.name} repo={repo} choice={choiceOf(repo.name)} onChange={choose} />
        ))}
      </fieldset>
      <TextArea
        data-autofocus
        rows={2}
        label={t("conveyor.dialog.commitMessageLabel")}
        maxLength={GIT_COMMIT_MESSAGE_CONFIG.maxMessageLength}
        value={message}
        onChange={(event) => write({ message: event.target.value })}
      />
      {asksForTitle && (
        <>
          <Field
            label={t("conveyor.dialog.titleLabel")}
            value={title}
            onChange={(event) => write({ title: event.target.value })}
          />
          <TextArea
            rows={3}
            label={t("conveyor.dialog.descriptionLabel")}
            value={body}
            onChange={(event) => write({ body: event.target.value })}
          />
        </>
      )}
      {!busy && results && (
        <div ref={bringIntoView} tabIndex={-1} className="outline-none">
          <ShipResults results={results} />
        </div>
      )}
    </FormDialog>
  );
}

/** The form is long, and a screen reader has to hear how it ended. */
function bringIntoView(element: HTMLElement | null): void {
  // Focusing would scroll by itself, so that is turned off and the next line moves the form no
  // further than needed. React passes null when the element goes. As the results are taken out
  // while a ship runs, each retry mounts them anew and focuses them again.
  element?.focus({ preventScroll: true });
  element?.scrollIntoView({ block: "nearest" });
}

interface RepositoryChoiceProps {
  repo: LinkedRepoStatus;
  choice: Choice;
  onChange(name: string, choice: Choice): void;
}

const RepositoryChoice = memo(function RepositoryChoice({ repo, choice, onChange }: RepositoryChoiceProps) {
  const { name, newFiles } = repo;
  const stillNew = new Set(newFiles);
  // A path ticked earlier may have been committed or deleted since. With "a.ts" and "b.ts" ticked
  // and only "b.ts" still new, ticking "c.ts" hands on "b.ts" and "c.ts".
  const chosen = choice.newFiles.filter((path) => stillNew.has(path));
  const toggle = (path: string, checked: boolean) =>
    onChange(name, {
      ...choice,
      newFiles: checked ? [...chosen, path] : chosen.filter((other) => other !== path),
    });
  const words = (
    <span className="lineup">
      <RepositoryWords repo={repo} />
    </span>
  );
  return (
    <div>
      <Checkbox
        label={words}
        checked={choice.included}
        onChange={(included) => onChange(name, { ...choice, included })}
      />
      {choice.included && newFiles.length > 0 && (
        <div className="mt-1.5 ml-6">
          <NewFiles newFiles={newFiles} chosenNewFiles={chosen} onToggle={toggle} />
        </div>
      )}
    </div>
  );
});
