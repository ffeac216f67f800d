import type { PageTemplate, WorkspaceBlueprint } from "@shared/records/workspace-blueprint";
import type { ZolModel } from "@shared/records/zol-model";

/** The parts of a blueprint that a workspace has of its own, by their paths. */
export type BlueprintCustomizations = Record<string, unknown>;

type OperationalDefaults = NonNullable<WorkspaceBlueprint["operationalDefaults"]>;

/** What each path that the visual controls write holds. */
interface Parts {
  experience: WorkspaceBlueprint["experience"];
  "operationalDefaults.time": OperationalDefaults["time"];
  "operationalDefaults.fees": OperationalDefaults["fees"];
  [template: `pageTemplates.${string}`]: PageTemplate;
  [headings: `briefDefaults.${string}`]: string[];
}

/** The changes in the making. Each replaces a whole part; nothing is sent from here. */
export interface CustomizationDraft {
  model: ZolModel;
  /** The blueprint in force. */
  current: WorkspaceBlueprint;
  /** The visual controls rest while the user writes the changes as JSON. */
  paused: boolean;
  /** The workspace's own value, if it has one. */
  own<Path extends keyof Parts>(path: Path): Parts[Path] | undefined;
  write<Path extends keyof Parts>(path: Path, value: Parts[Path]): void;
}

/** The keys of the collections in the sidebar. */
export const navigationOf = ({ current, own }: CustomizationDraft) =>
  own("experience")?.navigation ?? current.experience.navigation;

export function writeNavigation({ current, own, write }: CustomizationDraft, navigation: string[]): void {
  write("experience", { ...current.experience, ...own("experience"), navigation });
}
