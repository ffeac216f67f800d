/*
 * Translates a blueprint path into a label for the user, filling in the entity's name.
 */
import { entityLabel } from "@renderer/records/operations/defaults-editor";
import type { TextKey, Translate } from "@shared/i18n/translate";
import type { ZolModel } from "@shared/records/zol-model";

const PART_TEXTS = new Map<string, TextKey>([
  ["release", "blueprint.history"],
  ["experience", "workspaceHub.workspaceNavigation"],
  ["profiles", "blueprint.profilePart"],
  ["pageTemplates", "blueprint.templatePart"],
  ["briefDefaults", "blueprint.briefPart"],
]);

/** What a path of the blueprint means to the user. */
export function partLabel(path: string, model: ZolModel, t: Translate): string {
  // "profiles.deal" takes its text from "profiles" and its entity from "deal". "experience" leaves
  // the entity key empty, and a section not in the map returns the path itself.
  const [section = "", entityKey = ""] = path.split(".");
  const text = PART_TEXTS.get(section);
  return text ? t(text, { entity: entityLabel(model, entityKey) }) : path;
}
