import { copyFileSync, existsSync, linkSync, mkdirSync, readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { ROOT } from "./project.mjs";

/** Installing writes ready-made native code into the file that is there, which would end whoever runs it. */
const NATIVE_CODE = /\.(node|dll|dylib)$|\.so(\.\d+)*$/;

function linkFile(from, to) {
  if (NATIVE_CODE.test(from)) return copyFileSync(from, to);
  try {
    linkSync(from, to);
  } catch {
    // Not every file system has links.
    copyFileSync(from, to);
  }
}

function linkPackage(from, to) {
  mkdirSync(to, { recursive: true });
  for (const entry of readdirSync(from, { withFileTypes: true })) {
    const paths = [join(from, entry.name), join(to, entry.name)];
    if (entry.isFile()) linkFile(...paths);
    // The packages inside a package are listed for themselves.
    else if (entry.isDirectory() && entry.name !== "node_modules") linkPackage(...paths);
  }
}

/**
 * Gives a build the packages that it loads as it runs. They take hardly any space, and stay as they are when npm puts
 * others in the place of the installed ones, or gets those for another Node.
 */
export function linkPackages(outDir) {
  const { packages } = JSON.parse(readFileSync(join(ROOT, "package-lock.json"), "utf8"));
  for (const [path, { dev, link }] of Object.entries(packages)) {
    const isNeeded = path.startsWith("node_modules/") && !dev && !link && existsSync(join(ROOT, path));
    if (isNeeded) linkPackage(join(ROOT, path), join(outDir, path));
  }
}
