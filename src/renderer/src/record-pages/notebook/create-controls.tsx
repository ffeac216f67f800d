/*
 * Two controls for starting a new document: a menu of kinds, and a form that picks a template
 * section. Neither keeps any state. The parent owns the chosen template and `busy`, and hears of
 * the user's choices through the callbacks.
 */
import { Button } from "@renderer/kit/button";
import { Menu, MenuItem } from "@renderer/kit/menu";
import { Select } from "@renderer/kit/select";
import { Toolbar } from "@renderer/kit/toolbar";
import { TRAVEL_SECTIONS, travelLabel } from "@shared/content/travel-templates";
import { ChevronDown } from "lucide-react";
import { useTranslation } from "react-i18next";
import type { NewDocument, SectionTemplate } from "./create-document";

interface CreateMenuProps {
  isTrip: boolean;
  busy: boolean;
  create(document: NewDocument): void;
  chooseTemplate(): void;
}

/**
 * Notes and templates are offered for any record, the proposal and the travel pack only when
 * `isTrip` is set. `busy` disables the entries but not the button, so the menu still opens while
 * something is being created.
 */
export function CreateMenu({ isTrip, busy, create, chooseTemplate }: CreateMenuProps) {
  const { t } = useTranslation();
  return (
    <Menu
      align="end"
      trigger={
        <Button>
          {t("recordNotebook.create")}
          <ChevronDown className="icon tiny" />
        </Button>
      }
    >
      <MenuItem label={t("recordNotebook.note")} disabled={busy} onSelect={() => create({ kind: "note" })} />
      {isTrip && (
        <>
          <MenuItem
            label={t("tripProposal.pageTitle")}
            disabled={busy}
            onSelect={() => create({ kind: "proposal" })}
          />
          <MenuItem
            label={t("operational.travel-pack")}
            disabled={busy}
            onSelect={() => create({ kind: "travel-pack" })}
          />
        </>
      )}
      <MenuItem label={t("recordNotebook.fromTemplate")} disabled={busy} onSelect={chooseTemplate} />
    </Menu>
  );
}

/**
 * `create` takes no argument, so the parent has to keep what `choose` reported and pass it back as
 * `template`; otherwise the selection shown and the document created could differ.
 */
interface TemplateFormProps {
  template: SectionTemplate;
  busy: boolean;
  choose(template: SectionTemplate): void;
  create(): void;
  close(): void;
}

export function TemplateForm({ template, busy, choose, create, close }: TemplateFormProps) {
  const { t } = useTranslation();
  return (
    <form
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew. Creating
        // hangs on the form's submit event, not on a click handler, so Enter can trigger it too.
        event.preventDefault();
        create();
      }}
    >
      <Toolbar>
        <Select
          aria-label={t("recordNotebook.fromTemplate")}
          value={template}
          options={TRAVEL_SECTIONS.map((value) => ({ value, label: travelLabel(value, t) }))}
          onChange={choose}
        />
        <Button type="submit" disabled={busy}>
          {t("recordNotebook.create")}
        </Button>
        <Button variant="bare" disabled={busy} onClick={close}>
          {t("common.close")}
        </Button>
      </Toolbar>
    </form>
  );
}
