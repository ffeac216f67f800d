#!/usr/bin/env node
// Stands in for the mail tool: prints the message that "gmail users messages get --params {…}" asks for.
import { findMail } from "./mails.mjs";
import { giveLaidDownAnswer, logRun } from "./runs.mjs";

const args = process.argv.slice(2);
logRun("gws", args);
if (!(await giveLaidDownAnswer(["gws", ...args.slice(0, 4)]))) {
  const [service, users, messages, get, flag, params, ...format] = args;
  const isKnown = [service, users, messages, get, flag, ...format].join(" ");
  const mail = isKnown === "gmail users messages get --params --format json" && findMail(JSON.parse(params));
  if (mail) console.log(JSON.stringify(mail));
  else {
    console.error("No such message.");
    process.exitCode = 1;
  }
}
