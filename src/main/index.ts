/*
 * Starts the main process: it first sets up what holds for the whole process, from program lookup
 * to the handler of uncaught errors, then creates the shell and starts the app with it.
 */
import { startApp } from "@main/app/start-app";
import { handleUncaughtException } from "@main/app/uncaught-exception";
import { useProgramFolders } from "@main/engine/process/program-folders";
import { disableCwdExecutableSearch } from "@main/engine/process/windows-exe-search";
import { createShell } from "@main/shell/create-shell";
import { useBuild } from "@main/util/build-in-use.mjs";
import { OUT_DIR } from "@main/util/installation";

// Before anything starts a child process.
disableCwdExecutableSearch();
useProgramFolders();
process.on("uncaughtException", handleUncaughtException);
useBuild(OUT_DIR);

void startApp(createShell());
