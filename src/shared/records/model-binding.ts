import type { CreateFlowInput } from "./zol-create-flow";
import type { ZolModel } from "./zol-model";

/** The blueprint that a request is filled in against. */
export function binding({ blueprint }: ZolModel): CreateFlowInput["blueprint"] {
  const { key = "", version = "", digest = "", revision = "" } = blueprint ?? {};
  return { key, version, digest, revision };
}

/** Whether the model and its blueprint are still those that the request was filled in against. */
export function isFilledAgainst({ modelDigest, blueprint }: CreateFlowInput, model: ZolModel): boolean {
  const current = binding(model);
  return (
    modelDigest === model.modelDigest &&
    blueprint.key === current.key &&
    blueprint.version === current.version &&
    blueprint.digest === current.digest &&
    blueprint.revision === current.revision
  );
}
