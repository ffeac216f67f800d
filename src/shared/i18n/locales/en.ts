import activity from "./en/activity.json";
import advisorBooking from "./en/advisorBooking.json";
import app from "./en/app.json";
import blueprint from "./en/blueprint.json";
import calm from "./en/calm.json";
import chat from "./en/chat.json";
import commandGroups from "./en/commandGroups.json";
import commandSources from "./en/commandSources.json";
import commands from "./en/commands.json";
import common from "./en/common.json";
import commsView from "./en/commsView.json";
import composer from "./en/composer.json";
import configuration from "./en/configuration.json";
import contentLibrary from "./en/contentLibrary.json";
import contextMenu from "./en/contextMenu.json";
import conveyor from "./en/conveyor.json";
import council from "./en/council.json";
import customModels from "./en/customModels.json";
import diagnostics from "./en/diagnostics.json";
import dialogs from "./en/dialogs.json";
import diff from "./en/diff.json";
import editorGuard from "./en/editorGuard.json";
import errors from "./en/errors.json";
import family from "./en/family.json";
import familyOffice from "./en/familyOffice.json";
import files from "./en/files.json";
import groceries from "./en/groceries.json";
import home from "./en/home.json";
import hosted from "./en/hosted.json";
import imageViewer from "./en/imageViewer.json";
import language from "./en/language.json";
import menu from "./en/menu.json";
import missionControl from "./en/missionControl.json";
import models from "./en/models.json";
import notes from "./en/notes.json";
import notifications from "./en/notifications.json";
import onboarding from "./en/onboarding.json";
import operatingNavigation from "./en/operatingNavigation.json";
import operational from "./en/operational.json";
import packages from "./en/packages.json";
import palette from "./en/palette.json";
import permissionMode from "./en/permissionMode.json";
import permissionRules from "./en/permissionRules.json";
import permissions from "./en/permissions.json";
import profileTemplates from "./en/profileTemplates.json";
import recordNotebook from "./en/recordNotebook.json";
import repoSets from "./en/repoSets.json";
import review from "./en/review.json";
import sessions from "./en/sessions.json";
import settings from "./en/settings.json";
import sidebar from "./en/sidebar.json";
import skills from "./en/skills.json";
import stats from "./en/stats.json";
import status from "./en/status.json";
import statusBar from "./en/statusBar.json";
import store from "./en/store.json";
import taskLauncher from "./en/taskLauncher.json";
import terminal from "./en/terminal.json";
import themes from "./en/themes.json";
import thinking from "./en/thinking.json";
import time from "./en/time.json";
import timeline from "./en/timeline.json";
import tools from "./en/tools.json";
import travelPages from "./en/travelPages.json";
import tray from "./en/tray.json";
import voice from "./en/voice.json";
import workflows from "./en/workflows.json";
import workspaceHub from "./en/workspaceHub.json";
import workspaceRename from "./en/workspaceRename.json";
import workspaceSearch from "./en/workspaceSearch.json";
import workspaceTabs from "./en/workspaceTabs.json";

export const en = {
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
