/*
 * Gathers the Simplified Chinese interface texts, one JSON file per area, into the single tree
 * `zhCN`. The code does no work of its own: the imports bring in the parsed JSON, and the exported
 * object nests each one under the name it was imported by. `LANGUAGE_RESOURCES` then registers the
 * tree under the tag "zh-CN", next to the English one, and i18next reads it from there. A text is
 * therefore addressed by its section's name first and then by its path inside that section's JSON.
 */
import advisorBooking from "./zh-CN/advisorBooking.json";
import advisorWork from "./zh-CN/advisorWork.json";
import app from "./zh-CN/app.json";
import blueprint from "./zh-CN/blueprint.json";
import bookingActivity from "./zh-CN/bookingActivity.json";
import bookingHistory from "./zh-CN/bookingHistory.json";
import bookingNavigation from "./zh-CN/bookingNavigation.json";
import bookingOverview from "./zh-CN/bookingOverview.json";
import calm from "./zh-CN/calm.json";
import changes from "./zh-CN/changes.json";
import chat from "./zh-CN/chat.json";
import clientPage from "./zh-CN/clientPage.json";
import commandGroups from "./zh-CN/commandGroups.json";
import commandSources from "./zh-CN/commandSources.json";
import commands from "./zh-CN/commands.json";
import commercial from "./zh-CN/commercial.json";
import common from "./zh-CN/common.json";
import commsBrowser from "./zh-CN/commsBrowser.json";
import commsClientShare from "./zh-CN/commsClientShare.json";
import commsHome from "./zh-CN/commsHome.json";
import commsMemory from "./zh-CN/commsMemory.json";
import commsPerson from "./zh-CN/commsPerson.json";
import commsView from "./zh-CN/commsView.json";
import composer from "./zh-CN/composer.json";
import configuration from "./zh-CN/configuration.json";
import contentLibrary from "./zh-CN/contentLibrary.json";
import contentReferences from "./zh-CN/contentReferences.json";
import contextMenu from "./zh-CN/contextMenu.json";
import conveyor from "./zh-CN/conveyor.json";
import council from "./zh-CN/council.json";
import customization from "./zh-CN/customization.json";
import customModels from "./zh-CN/customModels.json";
import destinations from "./zh-CN/destinations.json";
import diagnostics from "./zh-CN/diagnostics.json";
import dialogs from "./zh-CN/dialogs.json";
import diff from "./zh-CN/diff.json";
import editorGuard from "./zh-CN/editorGuard.json";
import errors from "./zh-CN/errors.json";
import family from "./zh-CN/family.json";
import familyOffice from "./zh-CN/familyOffice.json";
import familyTravel from "./zh-CN/familyTravel.json";
import files from "./zh-CN/files.json";
import financeDesign from "./zh-CN/financeDesign.json";
import groceries from "./zh-CN/groceries.json";
import hosted from "./zh-CN/hosted.json";
import imageViewer from "./zh-CN/imageViewer.json";
import intake from "./zh-CN/intake.json";
import journeyAtlas from "./zh-CN/journeyAtlas.json";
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
import personPage from "./zh-CN/personPage.json";
import profileTemplates from "./zh-CN/profileTemplates.json";
import recordNavigation from "./zh-CN/recordNavigation.json";
import recordNotebook from "./zh-CN/recordNotebook.json";
import recordPicker from "./zh-CN/recordPicker.json";
import recordProfile from "./zh-CN/recordProfile.json";
import repoSets from "./zh-CN/repoSets.json";
import review from "./zh-CN/review.json";
import schema from "./zh-CN/schema.json";
import sefa from "./zh-CN/sefa.json";
import sessions from "./zh-CN/sessions.json";
import settings from "./zh-CN/settings.json";
import sidebar from "./zh-CN/sidebar.json";
import skills from "./zh-CN/skills.json";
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
import topics from "./zh-CN/topics.json";
import travelDecisions from "./zh-CN/travelDecisions.json";
import travelLibrary from "./zh-CN/travelLibrary.json";
import travelLibraryHub from "./zh-CN/travelLibraryHub.json";
import travelOps from "./zh-CN/travelOps.json";
import travelPack from "./zh-CN/travelPack.json";
import travelPages from "./zh-CN/travelPages.json";
import travelTime from "./zh-CN/travelTime.json";
import travelVersionedPlan from "./zh-CN/travelVersionedPlan.json";
import tray from "./zh-CN/tray.json";
import tripDraft from "./zh-CN/tripDraft.json";
import tripEvidence from "./zh-CN/tripEvidence.json";
import tripFlow from "./zh-CN/tripFlow.json";
import tripLibrary from "./zh-CN/tripLibrary.json";
import tripOps from "./zh-CN/tripOps.json";
import tripOverview from "./zh-CN/tripOverview.json";
import tripPage from "./zh-CN/tripPage.json";
import tripPeople from "./zh-CN/tripPeople.json";
import tripProposal from "./zh-CN/tripProposal.json";
import tripWizard from "./zh-CN/tripWizard.json";
import voice from "./zh-CN/voice.json";
import workflows from "./zh-CN/workflows.json";
import workspaceContent from "./zh-CN/workspaceContent.json";
import workspaceHub from "./zh-CN/workspaceHub.json";
import workspaceOps from "./zh-CN/workspaceOps.json";
import workspacePages from "./zh-CN/workspacePages.json";
import workspacePeople from "./zh-CN/workspacePeople.json";
import workspaceRename from "./zh-CN/workspaceRename.json";
import workspaceSearch from "./zh-CN/workspaceSearch.json";
import workspaceTabs from "./zh-CN/workspaceTabs.json";
import zol from "./zh-CN/zol.json";
import zolCreate from "./zh-CN/zolCreate.json";
import zolFlow from "./zh-CN/zolFlow.json";

/**
 * The shorthand makes each import's name the first part of a text's key, so renaming an import
 * here moves all its texts to another key. The names have to equal the sections of `en`, because
 * `TextKey` is derived from `en` alone. `LANGUAGE_RESOURCES` takes this object as a plain
 * `TextTree`, which accepts any names, so the compiler doesn't compare the two languages. A key
 * found only in `en` shows its English text, since `fallbackLng` applies, and so does one whose
 * text here is empty, because `returnEmptyString` is false. The order of the entries has no effect
 * on lookups.
 */
export const zhCN = {
  advisorBooking,
  advisorWork,
  app,
  blueprint,
  bookingActivity,
  bookingHistory,
  bookingNavigation,
  bookingOverview,
  calm,
  changes,
  chat,
  clientPage,
  commandGroups,
  commands,
  commandSources,
  commercial,
  common,
  commsBrowser,
  commsClientShare,
  commsHome,
  commsMemory,
  commsPerson,
  commsView,
  composer,
  configuration,
  contentLibrary,
  contentReferences,
  contextMenu,
  conveyor,
  council,
  customization,
  customModels,
  destinations,
  diagnostics,
  dialogs,
  diff,
  editorGuard,
  errors,
  family,
  familyOffice,
  familyTravel,
  files,
  financeDesign,
  groceries,
  hosted,
  imageViewer,
  intake,
  journeyAtlas,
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
  personPage,
  profileTemplates,
  recordNavigation,
  recordNotebook,
  recordPicker,
  recordProfile,
  repoSets,
  review,
  schema,
  sefa,
  sessions,
  settings,
  sidebar,
  skills,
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
  topics,
  travelDecisions,
  travelLibrary,
  travelLibraryHub,
  travelOps,
  travelPack,
  travelPages,
  travelTime,
  travelVersionedPlan,
  tray,
  tripDraft,
  tripEvidence,
  tripFlow,
  tripLibrary,
  tripOps,
  tripOverview,
  tripPage,
  tripPeople,
  tripProposal,
  tripWizard,
  voice,
  workflows,
  workspaceContent,
  workspaceHub,
  workspaceOps,
  workspacePages,
  workspacePeople,
  workspaceRename,
  workspaceSearch,
  workspaceTabs,
  zol,
  zolCreate,
  zolFlow,
};
