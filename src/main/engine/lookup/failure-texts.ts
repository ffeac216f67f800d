import { type Translate, t } from "@shared/i18n/translate";
import type { OruResolution } from "./oru-binary-resolution";
import type { OruStartFailure } from "./oru-cli";
import { ORU_PACKAGE } from "./oru-locations";
import { QUON_PACKAGE } from "./quon-locations";

export function describeOruResolutionFailure(
  { rejectedOverride }: OruResolution,
  translate: Translate = t,
): string {
  const hints = {
    settingsHint: translate("errors.oru.settingsHint"),
    installHint: translate("errors.oru.installHint", {
      npmCommand: `npm install -g ${ORU_PACKAGE}`,
      bunCommand: `bun install -g ${QUON_PACKAGE}`,
    }),
  };
  return rejectedOverride
    ? translate("errors.oru.configuredPathMissing", { ...hints, path: rejectedOverride })
    : translate("errors.oru.notFound", hints);
}

export function describeOruStartFailure(failure: OruStartFailure, translate: Translate = t): string {
  return failure.kind === "oru-not-found"
    ? describeOruResolutionFailure(failure.resolution, translate)
    : translate("errors.oru.nodeNotFound", { node: failure.node });
}
