import { onDemand } from "@renderer/kit/on-demand";
import { recordPageKind } from "@shared/records/workspace-experience";
import type { ZolRecord } from "@shared/records/zol-record";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { pickerScope, RecordCombobox, type RecordPickerProps } from "./record-combobox";

const ZolCreateControls = onDemand(
  async () => (await import("../flow/zol-create-controls")).ZolCreateControls,
  "line",
);

interface ReferencePickerProps extends RecordPickerProps {
  /** Whether a place or a person that is missing can be created here; by default it can. */
  allowCreate?: boolean;
}

/** Holds the record that a field points to. */
export function ReferencePicker(props: ReferencePickerProps) {
  return <ScopedReferencePicker key={pickerScope(props)} {...props} />;
}

function ScopedReferencePicker({ allowCreate = true, onChange, ...picker }: ReferencePickerProps) {
  const { t } = useTranslation();
  const { workspaceId, model, field } = picker;
  const [created, setCreated] = useState<ZolRecord>();
  const [typed, setTyped] = useState("");
  const entity = model.entities.find(({ key }) => key === field.entity);
  const isPlace = entity?.key === "place";
  const canCreate =
    allowCreate && entity?.creation && (isPlace || recordPageKind(model, entity.key) === "person");

  function choose(recordId: string, title?: string) {
    setTyped("");
    onChange(recordId, title);
  }

  return (
    // The way to create one stands on the line of the label, where the open list doesn't cover it.
    <div className="flex flex-col-reverse">
      <RecordCombobox
        // What was searched for before it was created is chosen.
        key={created?.reference.recordId}
        {...picker}
        selectedRecord={created}
        onSearchChange={setTyped}
        onChange={choose}
      />
      {canCreate && (
        <div className="-mt-7 flex max-w-full flex-wrap justify-end self-end">
          <ZolCreateControls
            workspaceId={workspaceId}
            name={model.label ?? ""}
            model={model}
            entity={entity}
            compact
            label={isPlace ? t("recordPicker.addDestination") : undefined}
            initialValues={isPlace && typed.trim() ? { name: typed.trim() } : undefined}
            navigateOnCreated={false}
            onCreated={(record) => {
              setCreated(record);
              choose(record.reference.recordId, record.title);
            }}
          />
        </div>
      )}
    </div>
  );
}
