import activity from "./zh-CN/activity.json";
import advisorBooking from "./zh-CN/advisorBooking.json";
import app from "./zh-CN/app.json";
import blueprint from "./zh-CN/blueprint.json";
import calm from "./zh-CN/calm.json";
import chat from "./zh-CN/chat.json";
import commandGroups from "./zh-CN/commandGroups.json";
import commandSources from "./zh-CN/commandSources.json";
import commands from "./zh-CN/commands.json";
import common from "./zh-CN/common.json";
import commsView from "./zh-CN/commsView.json";
import composer from "./zh-CN/composer.json";
import configuration from "./zh-CN/configuration.json";
import contentLibrary from "./zh-CN/contentLibrary.json";
import contextMenu from "./zh-CN/contextMenu.json";
import conveyor from "./zh-CN/conveyor.json";
import council from "./zh-CN/council.json";
import customModels from "./zh-CN/customModels.json";
import diagnostics from "./zh-CN/diagnostics.json";
import dialogs from "./zh-CN/dialogs.json";
import diff from "./zh-CN/diff.json";
import editorGuard from "./zh-CN/editorGuard.json";
import errors from "./zh-CN/errors.json";
import family from "./zh-CN/family.json";
import familyOffice from "./zh-CN/familyOffice.json";
import files from "./zh-CN/files.json";
import groceries from "./zh-CN/groceries.json";
import home from "./zh-CN/home.json";
import hosted from "./zh-CN/hosted.json";
import imageViewer from "./zh-CN/imageViewer.json";
import language from "./zh-CN/language.json";
import menu from "./zh-CN/menu.json";
import missionControl from "./zh-CN/missionControl.json";
import models from "./zh-CN/models.json";
import notes from "./zh-CN/notes.json";
import notifications from "./zh-CN/notifications.json";
import onboarding from "./zh-CN/onboarding.json";
import operatingNavigation from "./zh-CN/operatingNavigation.json";
import operational from "./zh-CN/operational.json";
import packages from "./zh-CN/packages.json";
import palette from "./zh-CN/palette.json";
import permissionMode from "./zh-CN/permissionMode.json";
import permissionRules from "./zh-CN/permissionRules.json";
import permissions from "./zh-CN/permissions.json";
import profileTemplates from "./zh-CN/profileTemplates.json";
import recordNotebook from "./zh-CN/recordNotebook.json";
import repoSets from "./zh-CN/repoSets.json";
import review from "./zh-CN/review.json";
import sessions from "./zh-CN/sessions.json";
import settings from "./zh-CN/settings.json";
import sidebar from "./zh-CN/sidebar.json";
import skills from "./zh-CN/skills.json";
import stats from "./zh-CN/stats.json";
import status from "./zh-CN/status.json";
import statusBar from "./zh-CN/statusBar.json";
import store from "./zh-CN/store.json";
import taskLauncher from "./zh-CN/taskLauncher.json";
import terminal from "./zh-CN/terminal.json";
import themes from "./zh-CN/themes.json";
import thinking from "./zh-CN/thinking.json";
import time from "./zh-CN/time.json";
import timeline from "./zh-CN/timeline.json";
import tools from "./zh-CN/tools.json";
import travelPages from "./zh-CN/travelPages.json";
import tray from "./zh-CN/tray.json";
import voice from "./zh-CN/voice.json";
import workflows from "./zh-CN/workflows.json";
import workspaceHub from "./zh-CN/workspaceHub.json";
import workspaceRename from "./zh-CN/workspaceRename.json";
import workspaceSearch from "./zh-CN/workspaceSearch.json";
import workspaceTabs from "./zh-CN/workspaceTabs.json";

export const zhCN = {
  activity,
  advisorBooking,
  app,
  blueprint,
  calm,
  chat,
  commandGroups,
  commands,
  commandSources,
  common,
  commsView,
  composer,
  configuration,
  contentLibrary,
  contextMenu,
  conveyor,
  council,
  customModels,
  diagnostics,
  dialogs,
  diff,
  editorGuard,
  errors,
  family,
  familyOffice,
  files,
  groceries,
  home,
  hosted,
  imageViewer,
  language,
  menu,
  missionControl,
  models,
  notes,
  notifications,
  onboarding,
  operatingNavigation,
  operational,
  packages,
  palette,
  permissionMode,
  permissionRules,
  permissions,
  profileTemplates,
  recordNotebook,
  repoSets,
  review,
  sessions,
  settings,
  sidebar,
  skills,
  stats,
  status,
  statusBar,
  store,
  taskLauncher,
  terminal,
  themes,
  thinking,
  time,
  timeline,
  tools,
  travelPages,
  tray,
  voice,
  workflows,
  workspaceHub,
  workspaceRename,
  workspaceSearch,
  workspaceTabs,
};
