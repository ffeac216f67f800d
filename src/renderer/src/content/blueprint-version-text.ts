import type { BlueprintVersion, KnownBlueprintVersion, ModelSource } from "@shared/hosted/blueprint-version";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { isKnownVersion, verifiedBlueprintVersion } from "@shared/hosted/verified-version";
import type { Translate } from "@shared/i18n/translate";
import type { ZolModel } from "@shared/records/zol-model";

/** What is known of the blueprint that a workspace runs on. */
export interface BlueprintFacts extends Pick<ZolModel, "modelSource" | "presentation"> {
  version?: BlueprintVersion;
  /** How the hosted connection names the workspace. */
  slug?: string;
  /** Nobody can tell whether there is a newer release. */
  offline?: boolean;
}

/** The model's word goes before the connection's. */
export function blueprintFacts(
  model: Pick<ZolModel, "blueprintVersion" | "presentation" | "modelSource"> | null | undefined,
  connection: HostedConnection | null | undefined,
): BlueprintFacts {
  return {
    version: model?.blueprintVersion ?? connection?.blueprintVersion,
    presentation: model?.presentation,
    modelSource: model?.modelSource,
    slug: connection?.workspaceSlug,
    offline: connection?.availability !== "connected",
  };
}

/** "Travel practice 2.4 · Current" */
export function blueprintVersionText(facts: BlueprintFacts, t: Translate): string {
  return versionText(facts, t, ({ key, version }) =>
    t("blueprint.modelSourceUnverified", { model: `${key} ${version}` }),
  );
}

/** The same where there is little room. */
export function compactBlueprintVersionText(facts: BlueprintFacts, t: Translate): string {
  return versionText(facts, t, ({ key }) => t("blueprint.modelSourceUnverifiedShort", { model: key }));
}

function versionText(
  { version: reported, modelSource, presentation, slug, offline }: BlueprintFacts,
  t: Translate,
  unverified: (modelSource: ModelSource) => string,
): string {
  const version = verifiedBlueprintVersion(reported, modelSource);
  if (!isKnownVersion(version)) {
    if (modelSource) return unverified(modelSource);
    if (presentation?.status === "ready" && presentation.version)
      return t("blueprint.presentationSourceUnverified", { version: presentation.version });
    return t("blueprint.versionUnknown");
  }

  const label = [slug, `v${version.companyVersion}`].filter(Boolean).join(".");
  const custom = version.custom && t("blueprint.customVersion", { label });
  const status = offline ? t("blueprint.updateCheckUnavailable") : updateText(version, t);
  return [version.source.label, custom, status].filter(Boolean).join(" · ");
}

function updateText({ state, latestAvailable }: KnownBlueprintVersion, t: Translate): string {
  if (state === "update-available")
    return t("blueprint.updateAvailable", { label: latestAvailable?.label ?? "" });
  return t(state === "review-upgrade" ? "blueprint.reviewUpgrade" : "blueprint.current");
}
