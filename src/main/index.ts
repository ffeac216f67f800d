import { startApp } from "@main/app/start-app";
import { handleUncaughtException } from "@main/app/uncaught-exception";
import { disableCwdExecutableSearch } from "@main/engine/process/windows-exe-search";
import { createShell } from "@main/shell/create-shell";

// Before anything starts a child process.
disableCwdExecutableSearch();
process.on("uncaughtException", handleUncaughtException);

void startApp(createShell());
