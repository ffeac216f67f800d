import { ZolCreateControls } from "@renderer/creation/flow/zol-create-controls";
import { Checkbox } from "@renderer/kit/checkbox";
import { Field } from "@renderer/kit/field";
import { Fields } from "@renderer/kit/fields";
import { FormDialog } from "@renderer/kit/form-dialog";
import { Notice } from "@renderer/kit/notice";
import { SelectField } from "@renderer/kit/select-field";
import { Toolbar } from "@renderer/kit/toolbar";
import { useFocusAfterBusy } from "@renderer/kit/use-focus-after-busy";
import { useZolModel } from "@renderer/records/use-zol-read";
import { MAX_TITLE_LENGTH } from "@shared/content/content-model";
import { TRAVEL_TEMPLATES, travelLabel } from "@shared/content/travel-templates";
import type { ContentPage } from "@shared/content/types";
import { workspaceExperience } from "@shared/records/workspace-experience";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { ContentProps } from "../snapshot-store";
import {
  choiceOf,
  clientsFor,
  defaultName,
  firstChoice,
  isAllowed,
  offeredTemplates,
  parentsFor,
  sectionExists,
  type TemplateChoice,
} from "./template-choices";

const pageChoices = (pages: ContentPage[]) => pages.map(({ id, title }) => ({ value: id, label: title }));

interface TravelTemplateDialogProps extends Pick<ContentProps, "snapshot" | "busy" | "command"> {
  /** The page on screen. */
  activeId: string;
  onClose(): void;
  onCreated(pageId: string): void;
}

/** Adds travel pages of one consistent kind. What is there already stays as it is. */
export function TravelTemplateDialog(props: TravelTemplateDialogProps) {
  const { t } = useTranslation();
  const { snapshot, busy, command, activeId, onClose, onCreated } = props;
  const { pages } = snapshot;
  const { value: model, error, loading } = useZolModel(snapshot.workspaceId);
  const isReading = loading && !model && !error;
  const experience = model && workspaceExperience(model);
  const localOnly = error === "disconnected";
  // The same for every try, so that pages which were made after all are not made twice.
  const [id] = useState(() => crypto.randomUUID());
  const [chosen, setChosen] = useState<TemplateChoice | null>(null);
  const [name, setName] = useState("");
  const [fullTrip, setFullTrip] = useState(false);
  const [failed, setFailed] = useState(false);
  const nameField = useFocusAfterBusy<HTMLInputElement>(busy || isReading);

  const offered = offeredTemplates(pages, localOnly);
  // Until the user chooses, the first choice follows what turns out to be possible.
  const choice = chosen ?? firstChoice(pages, offered, activeId);
  const { template, parentId, clientId } = choice;
  const title = name.trim() || defaultName(template, t);
  const exists = sectionExists(pages, choice);
  const hasPlace = template === "workspace" || parentId !== "";

  function chooseTemplate(next: TemplateChoice["template"]) {
    setChosen(choiceOf(pages, next, activeId));
    setFailed(false);
  }

  async function create() {
    setChosen(choice);
    setFailed(false);
    const created = await command({
      type: "apply-travel-template",
      id,
      template,
      parentId: template === "workspace" ? null : parentId,
      title,
      clientId: (template === "trip" && clientId) || null,
      fullTrip,
    });
    if (!created) return setFailed(true);
    onCreated(id);
    onClose();
  }

  return (
    <FormDialog
      title={t("travelPages.templatesTitle")}
      line={t("travelPages.templatesDescription")}
      dismissLabel={t("common.close")}
      submitLabel={t("travelPages.create")}
      busy={busy}
      locked={busy}
      invalid={isReading || !isAllowed(template, localOnly) || !title || exists || !hasPlace}
      failure={failed ? t("travelPages.createFailed") : null}
      onSubmit={create}
      onClose={onClose}
    >
      {model && experience?.kind === "travel" && (
        <section>
          <p className="quiet">{t("zolCreate.templateRecords")}</p>
          <Toolbar className="mt-2">
            {[experience.client, experience.trip, experience.person].map(
              (entity) =>
                entity && (
                  <ZolCreateControls
                    key={entity.key}
                    workspaceId={snapshot.workspaceId}
                    name={model.label ?? ""}
                    model={model}
                    entity={entity}
                    compact
                    onCreated={onClose}
                  />
                ),
            )}
          </Toolbar>
        </section>
      )}
      {localOnly && <p className="quiet">{t("zolCreate.localTemplate")}</p>}
      <Fields disabled={isReading}>
        <SelectField
          label={t("travelPages.templateType")}
          value={template}
          options={TRAVEL_TEMPLATES.filter((value) => value === template || offered.includes(value)).map(
            (value) => ({ value, label: travelLabel(value, t) }),
          )}
          onChange={chooseTemplate}
        />
        {template !== "workspace" && (
          <SelectField
            label={t("workspacePages.parentPage")}
            value={parentId}
            options={pageChoices(parentsFor(pages, template))}
            onChange={(parent) => setChosen({ template, parentId: parent, clientId: "" })}
          />
        )}
        <Field
          ref={nameField}
          label={t("travelPages.pageName")}
          placeholder={defaultName(template, t) || t("travelPages.namePlaceholder")}
          maxLength={MAX_TITLE_LENGTH}
          span="full"
          value={name}
          onChange={(event) => setName(event.target.value)}
          data-autofocus
        />
        {template === "trip" && (
          <>
            <SelectField
              label={travelLabel("client", t)}
              value={clientId}
              options={[
                { value: "", label: t("travelPages.noClient") },
                ...pageChoices(clientsFor(pages, parentId)),
              ]}
              onChange={(client) => setChosen({ ...choice, clientId: client })}
            />
            <Checkbox
              className="self-end py-1.5"
              label={t("travelPages.fullTrip")}
              checked={fullTrip}
              onChange={setFullTrip}
            />
            <p className="small quiet">{t("travelPages.tripContents")}</p>
          </>
        )}
        {template === "workspace" && <p className="small quiet">{t("travelPages.workspaceContents")}</p>}
        {exists && <Notice variant="plain">{t("travelPages.sectionExists")}</Notice>}
      </Fields>
    </FormDialog>
  );
}
