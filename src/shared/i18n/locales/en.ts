/*
 * Gathers the English texts, kept as one JSON file per area, into a single object with one
 * top-level key per area. There is no logic: the imports are static, so all areas load together
 * with this module, and the name given to an import becomes the key under which its texts are
 * found. A new area takes two steps, an import here and an entry in the object below; with the
 * import alone, its texts stay out of reach.
 */
import advisorBooking from "./en/advisorBooking.json";
import advisorWork from "./en/advisorWork.json";
import app from "./en/app.json";
import blueprint from "./en/blueprint.json";
import bookingActivity from "./en/bookingActivity.json";
import bookingHistory from "./en/bookingHistory.json";
import bookingNavigation from "./en/bookingNavigation.json";
import bookingOverview from "./en/bookingOverview.json";
import calm from "./en/calm.json";
import changes from "./en/changes.json";
import chat from "./en/chat.json";
import clientPage from "./en/clientPage.json";
import commandGroups from "./en/commandGroups.json";
import commandSources from "./en/commandSources.json";
import commands from "./en/commands.json";
import commercial from "./en/commercial.json";
import common from "./en/common.json";
import commsBrowser from "./en/commsBrowser.json";
import commsClientShare from "./en/commsClientShare.json";
import commsHome from "./en/commsHome.json";
import commsMemory from "./en/commsMemory.json";
import commsPerson from "./en/commsPerson.json";
import commsView from "./en/commsView.json";
import composer from "./en/composer.json";
import configuration from "./en/configuration.json";
import contentLibrary from "./en/contentLibrary.json";
import contentReferences from "./en/contentReferences.json";
import contextMenu from "./en/contextMenu.json";
import conveyor from "./en/conveyor.json";
import council from "./en/council.json";
import customization from "./en/customization.json";
import customModels from "./en/customModels.json";
import destinations from "./en/destinations.json";
import diagnostics from "./en/diagnostics.json";
import dialogs from "./en/dialogs.json";
import diff from "./en/diff.json";
import editorGuard from "./en/editorGuard.json";
import errors from "./en/errors.json";
import family from "./en/family.json";
import familyOffice from "./en/familyOffice.json";
import familyTravel from "./en/familyTravel.json";
import files from "./en/files.json";
import financeDesign from "./en/financeDesign.json";
import groceries from "./en/groceries.json";
import hosted from "./en/hosted.json";
import imageViewer from "./en/imageViewer.json";
import intake from "./en/intake.json";
import journeyAtlas from "./en/journeyAtlas.json";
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
import personPage from "./en/personPage.json";
import profileTemplates from "./en/profileTemplates.json";
import recordNavigation from "./en/recordNavigation.json";
import recordNotebook from "./en/recordNotebook.json";
import recordPicker from "./en/recordPicker.json";
import recordProfile from "./en/recordProfile.json";
import repoSets from "./en/repoSets.json";
import review from "./en/review.json";
import schema from "./en/schema.json";
import sefa from "./en/sefa.json";
import sessions from "./en/sessions.json";
import settings from "./en/settings.json";
import sidebar from "./en/sidebar.json";
import skills from "./en/skills.json";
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
import topics from "./en/topics.json";
import travelDecisions from "./en/travelDecisions.json";
import travelLibrary from "./en/travelLibrary.json";
import travelLibraryHub from "./en/travelLibraryHub.json";
import travelOps from "./en/travelOps.json";
import travelPack from "./en/travelPack.json";
import travelPages from "./en/travelPages.json";
import travelTime from "./en/travelTime.json";
import travelVersionedPlan from "./en/travelVersionedPlan.json";
import tray from "./en/tray.json";
import tripDraft from "./en/tripDraft.json";
import tripEvidence from "./en/tripEvidence.json";
import tripFlow from "./en/tripFlow.json";
import tripLibrary from "./en/tripLibrary.json";
import tripOps from "./en/tripOps.json";
import tripOverview from "./en/tripOverview.json";
import tripPage from "./en/tripPage.json";
import tripPeople from "./en/tripPeople.json";
import tripProposal from "./en/tripProposal.json";
import tripWizard from "./en/tripWizard.json";
import voice from "./en/voice.json";
import workflows from "./en/workflows.json";
import workspaceContent from "./en/workspaceContent.json";
import workspaceHub from "./en/workspaceHub.json";
import workspaceOps from "./en/workspaceOps.json";
import workspacePages from "./en/workspacePages.json";
import workspacePeople from "./en/workspacePeople.json";
import workspaceRename from "./en/workspaceRename.json";
import workspaceSearch from "./en/workspaceSearch.json";
import workspaceTabs from "./en/workspaceTabs.json";
import zol from "./en/zol.json";
import zolCreate from "./en/zolCreate.json";
import zolFlow from "./en/zolFlow.json";

/**
 * Shorthand entries make each import's local name the first part of the path to a text, so
 * renaming an import moves all texts of that area: what files.json holds under "title" would be
 * reached as files.title. Each area stays nested under its own key instead of being spread into
 * one level, so two areas can use the same inner key without one replacing the other. The order of
 * the entries has no effect on finding a text.
 */
export const en = {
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
