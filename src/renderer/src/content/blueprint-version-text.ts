import type { KnownBlueprintVersion } from "@shared/hosted/blueprint-version";
import type { HostedConnection } from "@shared/hosted/hosted-workspace";
import { isKnownVersion, verifiedBlueprintVersion } from "@shared/hosted/verified-version";
import type { Translate } from "@shared/i18n/translate";
import type { ZolModel } from "@shared/records/zol-model";

type ModelFacts = Pick<ZolModel, "blueprintVersion" | "presentation" | "modelSource">;

/** "Travel practice 2.4 · Current". The model's word goes before the connection's. */
export function compactBlueprintVersionText(
  model: ModelFacts | null | undefined,
  connection: HostedConnection | null | undefined,
  t: Translate,
): string {
  const version = verifiedBlueprintVersion(
    model?.blueprintVersion ?? connection?.blueprintVersion,
    model?.modelSource,
  );
  if (!isKnownVersion(version)) return unverifiedText(model ?? {}, t);

  const label = [connection?.workspaceSlug, `v${version.companyVersion}`].filter(Boolean).join(".");
  const custom = version.custom && t("blueprint.customVersion", { label });
  const status =
    connection?.availability === "connected" ? updateText(version, t) : t("blueprint.updateCheckUnavailable");
  return [version.source.label, custom, status].filter(Boolean).join(" · ");
}

function unverifiedText({ modelSource, presentation }: ModelFacts, t: Translate): string {
  if (modelSource) return t("blueprint.modelSourceUnverifiedShort", { model: modelSource.key });
  if (presentation?.status === "ready" && presentation.version)
    return t("blueprint.presentationSourceUnverified", { version: presentation.version });
  return t("blueprint.versionUnknown");
}

function updateText({ state, latestAvailable }: KnownBlueprintVersion, t: Translate): string {
  if (state === "update-available")
    return t("blueprint.updateAvailable", { label: latestAvailable?.label ?? "" });
  return t(state === "review-upgrade" ? "blueprint.reviewUpgrade" : "blueprint.current");
}
