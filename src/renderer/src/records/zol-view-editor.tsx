/*
 * Holds the form of a saved view and turns it into a `SavedZolView` on submit. The scope gives the
 * queries to choose from, and the chosen query gives the fields from which columns, sorting and
 * filters are built. A submit reads the stored view, joins the user's changes with it, has the
 * service answer the query, and only then saves. The editor closes by itself only when all of that
 * went well; otherwise the form keeps its input and shows the error.
 */
import { Checkbox } from "@renderer/kit/checkbox";
import { Field } from "@renderer/kit/field";
import { Head } from "@renderer/kit/head";
import { LongForm } from "@renderer/kit/long-form";
import { Notice } from "@renderer/kit/notice";
import { SelectField } from "@renderer/kit/select-field";
import { useCall } from "@renderer/util/use-call";
import { withNewer } from "@renderer/util/with-newer";
import { MAX_TITLE_LENGTH } from "@shared/content/content-model";
import type { SavedZolView } from "@shared/content/saved-views";
import type { ContentPage } from "@shared/content/types";
import type { ZolModel, ZolQuery } from "@shared/records/zol-model";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { useLayoutChoices } from "./layout-choices";
import { SignInNotice } from "./sign-in-notice";
import { zolViewEditorScope } from "./view-editor-scope";
import { canFilter, entityOfQuery, presetForm, startingForm, type ViewForm } from "./view-form";
import { zolErrorText } from "./zol-error-message";
import { ZolFilterInput } from "./zol-filter-input";

/** The store's refusal, whose reason stands above the page. */
const NOT_STORED = "not-stored";

interface ZolViewEditorProps {
  model: ZolModel;
  workspaceId: string;
  /**
   * Only its `recordBinding` is used here, to work out the scope.
   */
  page: ContentPage;
  /** Absent for a new view. */
  initial?: SavedZolView;
  /** The view as it is stored by now; none for a new one. */
  readStored(id: string): Promise<SavedZolView | undefined>;
  /**
   * Called when the user closes the form and after a successful save.
   */
  close(): void;
  /** True when it was stored. */
  save(view: SavedZolView): Promise<boolean>;
}

/** Sets up a saved view, and asks the service whether it can answer it before it is stored. */
export function ZolViewEditor(props: ZolViewEditorProps) {
  const { model, workspaceId, page, initial, readStored, close, save } = props;
  const { t } = useTranslation();
  const layouts = useLayoutChoices();
  const scope = zolViewEditorScope(model, page.recordBinding, initial);
  // Only the first render fills the form, so a newer `model` or `initial` leaves the user's input
  // alone. The scope above is worked out on every render, so the two can drift apart.
  const [form, setForm] = useState<ViewForm>(() => startingForm(model, scope, initial));
  // A new view gets its id once, when the editor opens. A second attempt after a failed submit
  // therefore stores the same view, not another one.
  const [id] = useState<string>(() => initial?.id ?? crypto.randomUUID());
  const { busy, error, call } = useCall();
  // Undefined when the scope doesn't hold the form's query. The form then can't be submitted,
  // shows a notice, and offers an empty choice in the preset list.
  const query = scope.queries.find((each) => each.id === form.queryId);
  // Without an entity there are no fields: no columns or filters are offered, and sorting is left
  // with "id".
  const fields = Object.entries(entityOfQuery(model, query)?.fields ?? {});
  // Builds on the form of the current render, so a handler has to pass everything it changes in
  // one call; a second call would undo the first.
  const change = (part: Partial<ViewForm>) => setForm({ ...form, ...part });

  // Compares texts, so a name typed by hand that equals the label also counts as the preset's own.
  const hasPresetName = form.title === query?.label;

  /** The preset's name goes with it, unless the user has given the view one of their own. */
  function choosePreset(queryId: string) {
    const preset = presetForm(
      model,
      scope.queries.find((each) => each.id === queryId),
    );
    // With the query labelled "Trips", a view titled "Trips" or only spaces takes the new preset's
    // name, while "My trips" is kept.
    const isNamed = form.title.trim() !== "" && !hasPresetName;
    change(isNamed ? { ...preset, title: form.title } : preset);
  }

  /** The user's changes on what somebody else has saved since the editor opened. */
  function formOn(stored: SavedZolView | undefined): ViewForm {
    // The form is used as it stands for a new view, when nothing is stored, or when the stored
    // revision is still the one that the editor opened with.
    if (!initial || !stored || stored.revision === initial.revision) return form;
    // Each view gets a scope of its own, since the scope depends on the view and the current one
    // may not fit the stored view.
    const formOf = (view: SavedZolView) =>
      startingForm(model, zolViewEditorScope(model, page.recordBinding, view), view);
    // Takes the form as it was opened, as the user has it now, and as it is stored, so that a
    // value the user changed can be told from one left alone.
    const joined = withNewer(formOf(initial), form, formOf(stored));
    // The fields of one preset are not those of another.
    return formOf({ ...stored, ...joined });
  }

  async function submit() {
    const reply = await call(async () => {
      // Read again on every submit, because others may have saved in the meantime. If the store
      // has no such view, the one that the editor opened with is the base.
      const stored = (await readStored(id)) ?? initial;
      const current = formOn(stored);
      const { queryId, filters, sort } = current;
      // Looked up again by the joined form's query, because joining may have brought in another
      // preset than the one on screen.
      const hasContext = !!scope.queries.find((each) => each.id === queryId)?.contextEntity;
      // The model's own workspace id goes into the view, while the calls to the service use the
      // one from the props; hence the second name.
      const { authorityId, workspaceId: modelWorkspaceId, modelDigest } = model;
      // The revision follows the stored one: opened at 4 and stored at 6 by now, it becomes 7. A
      // new view starts at 1. The digest is that of the present model, which later decides whether
      // the notice about a changed model appears.
      const view: SavedZolView = {
        id,
        revision: (stored?.revision ?? 0) + 1,
        authorityId,
        workspaceId: modelWorkspaceId,
        modelDigest,
        context: hasContext ? scope.context : null,
        ...current,
      };
      // Asks for a single row, as only success or failure matters here and the rows are not used.
      // For a query without context, spreading `false` adds no `context` key at all.
      const check = {
        queryId,
        modelDigest,
        filters,
        sort,
        ...(hasContext && { context: scope.record }),
        limit: 1,
      };
      const answer = await oruDesktop.zol.query(workspaceId, check);
      // A refused query comes back as it is and `save` is not called. An answered one comes back
      // as success if `save` gives true, and as `NOT_STORED` otherwise.
      return !answer.ok || (await save(view)) ? answer : { ok: false as const, error: NOT_STORED };
    });
    // The reply may also be undefined, in which case the editor stays open.
    if (reply?.ok) close();
  }

  return (
    <LongForm
      title={t("zol.configure")}
      line={t("zol.sharedViewHelp")}
      onClose={close}
      submitLabel={t("zol.saveView")}
      onSubmit={submit}
      busy={busy}
      invalid={!query}
      outcome={
        error && (
          <SignInNotice workspaceId={workspaceId} error={error}>
            <Notice variant="bad">
              {error === NOT_STORED
                ? t("workspaceOps.notSaved", { name: form.title })
                : t(zolErrorText(error))}
            </Notice>
          </SignInNotice>
        )
      }
    >
      {!query && <Notice variant="warn">{t("zol.modelChanged")}</Notice>}
      {initial && initial.modelDigest !== model.modelDigest && (
        <Notice variant="warn">{t("zol.reviewChangedModel")}</Notice>
      )}
      <Field
        label={t("zol.viewTitle")}
        required
        maxLength={MAX_TITLE_LENGTH}
        data-autofocus
        madeUp={hasPresetName}
        value={form.title}
        onChange={({ target }) => change({ title: target.value })}
      />
      <SelectField
        label={t("zol.preset")}
        value={query?.id ?? ""}
        options={[
          ...(query ? [] : [{ value: "", label: "" }]),
          ...scope.queries.map((each) => ({ value: each.id, label: presetLabel(each) })),
        ]}
        onChange={choosePreset}
      />
      <fieldset data-span="full">
        <legend className="label">{t("zol.columns")}</legend>
        <div className="grid grid-cols-[repeat(auto-fill,minmax(10rem,1fr))] gap-x-4 gap-y-1">
          {fields.map(([key, { label }]) => (
            <Checkbox
              key={key}
              label={label}
              checked={form.columns.includes(key)}
              onChange={(isShown) => {
                // A column that is ticked goes to the end: with a, b, c shown, unticking a and
                // ticking it again gives b, c, a.
                const others = form.columns.filter((column) => column !== key);
                change({ columns: isShown ? [...others, key] : others });
              }}
            />
          ))}
        </div>
      </fieldset>
      <SelectField
        label={t("zol.sort")}
        value={form.sort.field}
        options={[
          { value: "id", label: t("zol.record") },
          ...fields.map(([value, { label }]) => ({ value, label })),
        ]}
        onChange={(field) => change({ sort: { ...form.sort, field } })}
      />
      <SelectField
        label={t("zol.direction")}
        span="short"
        value={form.sort.direction}
        options={[
          { value: "asc", label: t("zol.ascending") },
          { value: "desc", label: t("zol.descending") },
        ]}
        onChange={(direction) => change({ sort: { ...form.sort, direction } })}
      />
      <SelectField
        label={t("zol.layout")}
        span="short"
        value={form.layout}
        options={layouts}
        onChange={(layout) => change({ layout })}
      />
      {fields.some(([, field]) => canFilter(field)) && <Head of="group" title={t("zol.filters")} />}
      {fields
        .filter(([, field]) => canFilter(field))
        .map(([key, field]) => (
          <ZolFilterInput
            key={`${form.queryId} ${key}`}
            workspaceId={workspaceId}
            model={model}
            field={field}
            value={form.filters[key]}
            change={(value) => {
              // A cleared filter loses its key instead of keeping an undefined value, so the
              // stored filters hold just those that are set.
              const { [key]: _, ...others } = form.filters;
              change({ filters: value === undefined ? others : { ...others, [key]: value } });
            }}
          />
        ))}
    </LongForm>
  );

  // Marks the presets that depend on a record, so that they can be told from those that stand
  // alone.
  function presetLabel({ label, contextEntity }: ZolQuery): string {
    return contextEntity ? `${label} · ${t("zol.thisRecord")}` : label;
  }
}
