import { openWorkspaceRecord } from "@renderer/content/guarded-navigation";
import { ZolCreateControls } from "@renderer/creation/flow/zol-create-controls";
import { Head } from "@renderer/kit/head";
import { ZolQueryView } from "@renderer/records/zol-query-view";
import { openReference } from "@renderer/references/follow-reference";
import { type ZolReference, zolContentReference } from "@shared/content/workspace-references";
import { relationOf, workspaceExperience } from "@shared/records/workspace-experience";
import type { ZolModel, ZolQuery } from "@shared/records/zol-model";

interface RelatedCollectionProps {
  workspaceId: string;
  name: string;
  model: ZolModel;
  reference: ZolReference;
  query: ZolQuery;
}

/** The records that belong to one record by one relation. */
export function RelatedCollection({ workspaceId, name, model, reference, query }: RelatedCollectionProps) {
  const relation = creatingRelation(model, reference, query);
  const entity = relation && model.entities.find(({ key }) => key === query.entity);
  return (
    <section>
      <Head title={query.label}>
        {entity && (
          <ZolCreateControls
            {...{ workspaceId, name, model, entity }}
            initialValues={{ [relation.field]: reference.recordId }}
          />
        )}
      </Head>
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

/** Records can be added where the relation's own field ties a new one to this one. */
function creatingRelation(model: ZolModel, reference: ZolReference, query: ZolQuery) {
  if (workspaceExperience(model).kind !== "generic") return undefined;
  const relationName = query.id.split(":related:")[1] ?? "";
  const relation = relationOf(model, reference.entity, query.entity, relationName);
  return relation?.query.id === query.id ? relation : undefined;
}
