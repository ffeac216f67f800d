import { commandSourceLabel, groupCommands } from "@shared/commands/command-groups";
import { filterCommands } from "@shared/commands/command-search";
import {
  commandDisplayName,
  guiCommandFor,
  invocationToken,
  isSlashCommandToken,
  normalizeOruCommands,
  withGuiCommands,
} from "@shared/commands/oru-command";
import { t } from "@shared/i18n/translate";
import { expect, test } from "vitest";

const BUILTINS = ["compact", "model"].map((name) => ({ name, description: "", run() {} }));
const CATALOG = withGuiCommands(
  normalizeOruCommands([
    { name: "remodel", source: "mcp" },
    { name: "skill:notes", description: "About Models", source: "skill" },
    { name: "skill:model", source: "skill" },
    { name: "models" },
    { name: "compact", source: "builtin" },
    { name: "tree", source: "builtin" },
    { name: "review", description: "a model's work", source: "prompt" },
    { description: "nameless" },
    "text",
  ]),
  BUILTINS,
);

const namesFor = (query: string) => filterCommands(CATALOG, query).map(({ name }) => name);

test.each(["/model", " MODEL "])("the query %j puts the command being typed first", (query) => {
  expect(namesFor(query)).toEqual(["model", "models", "skill:model", "remodel", "review", "skill:notes"]);
});

test("the skill prefix is searched too", () => {
  expect(namesFor("kill")).toEqual(["skill:notes", "skill:model"]);
});

test("groups stand in their fixed order, or behind the best match", () => {
  const groupsFor = (query: string) =>
    groupCommands(filterCommands(CATALOG, query), t).grouped.map(
      ({ label, items }) => `${label}: ${items.map(commandDisplayName)}`,
    );
  expect(groupsFor("/")).toEqual([
    "Skills: notes,model",
    "Prompts: review",
    "Commands: /tree,/compact,/model",
    "Extensions: models",
    "Other: remodel",
  ]);
  expect(groupsFor("model")[0]).toBe("Commands: /model");
  expect(["skill", "mcp"].map((source) => commandSourceLabel(source, t))).toEqual(["skill", "mcp"]);
});

test("only the application's own built-ins run; the rest become text", () => {
  const choose = (name: string, source: string) =>
    guiCommandFor({ name, source, description: "" }, BUILTINS) ?? invocationToken(name, source);
  expect(choose("compact", "builtin")).toBe(BUILTINS[0]);
  expect([choose("tree", "builtin"), choose("model", "extension")]).toEqual(["/tree ", "/model "]);
  expect([choose("skill:lint", "skill"), choose("lint", "skill")]).toEqual(["/skill:lint ", "/skill:lint "]);
});

test("a slash token ends at the first white space", () => {
  expect(["/", "/a", "/a ", "/a\n", "a"].map(isSlashCommandToken)).toEqual([true, true, false, false, false]);
});
