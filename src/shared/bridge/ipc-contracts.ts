/*
 * Gathers the channels that each area declares into one table, both at runtime and in the types.
 * The groups and the top-level events keep the member names that the page sees, while the flat
 * table is keyed by each channel's own name, such as "copilot:get", and takes in the menu events
 * too. The types repeat the same steps, so a channel added to a listed group reaches both by
 * itself, but a new group has to be entered in CHANNEL_GROUPS.
 */
import { menuEvents } from "@shared/app/channels";
import { copilotChannels, copilotNavigationChannels } from "@shared/assistant/channels";
import { changesChannels } from "@shared/changes/channels";
import { oruCommandsChannels } from "@shared/commands/channels";
import { commsChannels } from "@shared/comms/channels";
import { contentChannels } from "@shared/content/channels";
import { councilChannels } from "@shared/council/channels";
import { commandsChannels, engineEvents, oruChannels, uiChannels } from "@shared/engine/channels";
import { groceriesChannels } from "@shared/family/channels";
import { fileEvents, filesChannels } from "@shared/files/channels";
import { gitChannels } from "@shared/git/channels";
import { hostedChannels } from "@shared/hosted/channels";
import { intakeChannels } from "@shared/intake/channels";
import type { Channel } from "@shared/ipc/declare";
import { linkedTaskChannels, repoSetsChannels } from "@shared/linked-tasks/channels";
import { modelChannels, modelsChannels, thinkingChannels } from "@shared/models/channels";
import {
  mcpServersChannels,
  packagesChannels,
  skillsChannels,
  typesafeChannels,
} from "@shared/packages/channels";
import { permissionRulesChannels } from "@shared/permissions/channels";
import { zolChannels } from "@shared/records/channels";
import { journeyChannels } from "@shared/records/journey-channels";
import { activityChannels, sessionChannels, tagsChannels } from "@shared/sessions/channels";
import { i18nChannels, settingsChannels } from "@shared/settings/channels";
import { subagentsChannels } from "@shared/subagents/channels";
import { diagnosticsChannels, systemChannels, updatesChannels } from "@shared/system/channels";
import { terminalChannels } from "@shared/terminal/channels";
import { themesChannels } from "@shared/themes/channels";
import { voiceChannels } from "@shared/voice/channels";
import { workflowsChannels } from "@shared/workflows/channels";
import { workspaceChannels, workspaceEvents } from "@shared/workspaces/channels";

/** The groups of the bridge object, in its order. Each area declares its own channels. */
export const CHANNEL_GROUPS = {
  comms: commsChannels,
  journey: journeyChannels,
  hosted: hostedChannels,
  groceries: groceriesChannels,
  zol: zolChannels,
  intake: intakeChannels,
  content: contentChannels,
  changes: changesChannels,
  copilot: copilotChannels,
  copilotNavigation: copilotNavigationChannels,
  oru: oruChannels,
  commands: commandsChannels,
  session: sessionChannels,
  model: modelChannels,
  thinking: thinkingChannels,
  settings: settingsChannels,
  i18n: i18nChannels,
  permissionRules: permissionRulesChannels,
  themes: themesChannels,
  workspace: workspaceChannels,
  repoSets: repoSetsChannels,
  linkedTask: linkedTaskChannels,
  packages: packagesChannels,
  models: modelsChannels,
  council: councilChannels,
  voice: voiceChannels,
  typesafe: typesafeChannels,
  skills: skillsChannels,
  oruCommands: oruCommandsChannels,
  mcpServers: mcpServersChannels,
  tags: tagsChannels,
  git: gitChannels,
  files: filesChannels,
  system: systemChannels,
  activity: activityChannels,
  diagnostics: diagnosticsChannels,
  updates: updatesChannels,
  workflows: workflowsChannels,
  subagents: subagentsChannels,
  terminal: terminalChannels,
  ui: uiChannels,
};

/** The listeners at the top of the bridge object. */
export const TOP_LEVEL_EVENTS = { ...engineEvents, ...workspaceEvents, ...fileEvents };

/**
 * The condition holds for any type and is there to make the lookup run over a union one group at a
 * time. Without it, keyof a union would give only the keys that all its groups share, and channels
 * with other keys would drop out.
 */
type Members<Group> = Group extends unknown ? Group[keyof Group] : never;

/**
 * The inner Members gives the union of the groups, and the outer one the channels inside them.
 * Menu events are an array, so they are indexed by number instead.
 */
type Declared =
  Members<Members<typeof CHANNEL_GROUPS>> | Members<typeof TOP_LEVEL_EVENTS> | (typeof menuEvents)[number];

/**
 * This maps over the channels themselves and takes the key from each, so "copilot:stop" leads to
 * that one request's type and not to a union of them all.
 */
export type ChannelTable = { [Entry in Declared as Entry["name"]]: Entry };

export type ChannelName<Kind extends Channel["kind"]> = Extract<Declared, { kind: Kind }>["name"];

/**
 * The annotation widens the groups to plain records, which loses the literal names; the cast on
 * the table below brings them back. Names must be unique across all groups, because
 * Object.fromEntries keeps the last of two equal keys without an error, and the menu events come
 * last.
 */
const groups: Record<string, Channel>[] = [...Object.values(CHANNEL_GROUPS), TOP_LEVEL_EVENTS];

/** Every channel between page and host, by name. */
export const IPC_CHANNELS = Object.fromEntries(
  [...groups.flatMap((group) => Object.values(group)), ...menuEvents].map((channel) => [
    channel.name,
    channel,
  ]),
) as ChannelTable;
