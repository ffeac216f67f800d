import { startApp } from "@main/app/start-app";
import { handleUncaughtException } from "@main/app/uncaught-exception";
import { disableCwdExecutableSearch } from "@main/engine/process/windows-exe-search";
import { createShell } from "@main/shell/create-shell";
import { useBuild } from "@main/util/build-in-use.mjs";
import { OUT_DIR } from "@main/util/installation";

// Before anything starts a child process.
disableCwdExecutableSearch();
process.on("uncaughtException", handleUncaughtException);
useBuild(OUT_DIR);

void startApp(createShell());
