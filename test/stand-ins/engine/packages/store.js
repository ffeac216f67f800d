// What both engines do with npm packages: fetch a release, and keep it in a `node_modules` folder.
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

export const readJson = (path) => (existsSync(path) ? JSON.parse(readFileSync(path, "utf8")) : {});

/** Writes a text as it is and anything else as JSON, with the folders that lead to it. */
export function writeFile(path, content) {
  mkdirSync(dirname(path), { recursive: true });
  writeFileSync(path, typeof content === "string" ? content : JSON.stringify(content, null, 2));
}

export const skillText = (name, description, body = "") =>
  `---\nname: ${name}\ndescription: ${description}\n---\n\n${body}\n`;

export function splitSpec(spec) {
  const [, name, wanted = ""] = /^(?:npm:)?(@?[^@]+)(?:@(.+))?$/.exec(spec);
  return { name, wanted };
}

/** The manifest that a version or a tag stands for. */
export async function fetchRelease(name, wanted) {
  const registry = process.env.npm_config_registry ?? "";
  if (!registry.startsWith("http://127.0.0.1:")) throw new Error("The stand-in needs a registry on loopback");
  const response = await fetch(`${registry}${name.replace("/", "%2f")}/${wanted || "latest"}`);
  if (!response.ok) throw new Error(`${response.status} Not Found: ${name} is not in this registry`);
  return response.json();
}

export const packageFolder = (root, name) => join(root, "node_modules", name);
export const readManifest = (root, name) => readJson(join(packageFolder(root, name), "package.json"));
const skillPath = (root, name, skill) => join(packageFolder(root, name), "skills", skill, "SKILL.md");
export const erase = (root, name) => rmSync(packageFolder(root, name), { recursive: true, force: true });

export function unpack(root, manifest) {
  erase(root, manifest.name);
  writeFile(join(packageFolder(root, manifest.name), "package.json"), manifest);
  for (const [skill, description] of Object.entries(manifest.skills ?? {}))
    writeFile(skillPath(root, manifest.name, skill), skillText(skill, description));
}

export function skillCommands(root, name) {
  return Object.entries(readManifest(root, name).skills ?? {}).map(([skill, description]) => ({
    name: `skill:${skill}`,
    description,
    source: "skill",
    path: skillPath(root, name, skill),
  }));
}
