import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { Head } from "@renderer/kit/head";
import { ZolQueryView } from "@renderer/records/zol-query-view";
import { openReference } from "@renderer/references/follow-reference";
import { type ZolReference, zolContentReference } from "@shared/content/workspace-references";
import { relationOf, workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolEntity, ZolModel, ZolQuery } from "@shared/records/zol-model";
import { CreateRecordButton } from "./create-record-button";

interface RelatedCollectionProps {
  workspaceId: string;
  name: string;
  model: ZolModel;
  reference: ZolReference;
  query: ZolQuery;
}

/** The records that belong to one record by one relation. */
export function RelatedCollection({ workspaceId, name, model, reference, query }: RelatedCollectionProps) {
  const created = createdEntity(model, reference, query);
  return (
    <section>
      <Head title={query.label}>{created && <CreateRecordButton entity={created} />}</Head>
      <ZolQueryView
        workspaceId={workspaceId}
        model={model}
        query={{ queryId: query.id, modelDigest: model.modelDigest, context: reference }}
        open={(record, beside) =>
          beside
            ? openReference(zolContentReference(record.reference))
            : void openWorkspaceRecord(workspaceId, name, record.reference)
        }
      />
    </section>
  );
}

/** What can be added here: only the relation's own field ties a new record to this one. */
function createdEntity(model: ZolModel, reference: ZolReference, query: ZolQuery): ZolEntity | undefined {
  if (workspaceExperience(model).kind !== "generic") return undefined;
  const relationName = query.id.split(":related:")[1] ?? "";
  const relation = relationOf(model, reference.entity, query.entity, relationName);
  return relation?.query.id === query.id ? model.entities.find(({ key }) => key === query.entity) : undefined;
}
