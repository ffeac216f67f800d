// The programs that are built from src/, each as a Vite configuration.
import { createHash } from "node:crypto";
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { hostTexts } from "./host-texts.mjs";
import { pageTexts } from "./page-texts.mjs";
import { ROOT } from "./project.mjs";

/** Packages with native code can't be bundled; they load from node_modules. */
const NATIVE_PACKAGES = ["better-sqlite3", "node-pty", "@napi-rs/keyring"];
/** Large, loaded late, and reading their own files at run time. */
export const UNBUNDLED_PACKAGES = [
  ...NATIVE_PACKAGES,
  "x11",
  "@jellybrick/dbus-next",
  "ws",
  "@napi-rs/canvas",
  "pdfjs-dist",
  "tesseract.js",
];

export const alias = {
  "@main": join(ROOT, "src/main"),
  "@preload": join(ROOT, "src/preload"),
  "@renderer": join(ROOT, "src/renderer/src"),
  "@shared": join(ROOT, "src/shared"),
};

/** @type {import("vite").InlineConfig} */
const common = { configFile: false, root: ROOT, publicDir: false, logLevel: "warn", resolve: { alias } };

/** @returns {import("vite").InlineConfig} */
const nodeProgram = (entry, build) => ({
  ...common,
  ssr: { noExternal: true, external: UNBUNDLED_PACKAGES },
  build: {
    ssr: entry,
    target: "node20",
    rolldownOptions: { output: { chunkFileNames: "[name]-[hash].js" } },
    ...build,
  },
});

/** Read when the host is built, and written into it. */
const BUILD_SETTINGS = [
  "ORU_BUILD_TYPESAFE_SKILL_SHA256",
  "ORU_BUILD_TYPESAFE_LICENSE_SHA256",
  "ORU_BUILD_QA_ORIGIN",
  "ORU_BUILD_QA_ACCESS_CODE",
  "ORU_BUILD_QA_CA_SHA256",
];

/** @returns {import("vite").InlineConfig} */
export const hostBundle = (outDir) => ({
  ...nodeProgram("src/main/index.ts", { outDir: join(outDir, "main"), sourcemap: true, ssrEmitAssets: true }),
  plugins: [hostTexts],
  define: Object.fromEntries(
    BUILD_SETTINGS.map((name) => [`process.env.${name}`, JSON.stringify(process.env[name] ?? "")]),
  ),
});

/** @returns {import("vite").InlineConfig} */
export const preloadBundle = (outDir) => ({
  ...common,
  build: {
    outDir: join(outDir, "preload"),
    target: "esnext",
    lib: { entry: "src/preload/index.ts", formats: ["iife"], name: "preload", fileName: () => "index.js" },
  },
});

/**
 * The page's entry imports the rest only after the first frame; this has it fetched and compiled meanwhile.
 * @type {import("vite").Plugin}
 */
const preloadMain = {
  name: "preload-main",
  apply: "build",
  transformIndexHtml(_html, { bundle, chunk: entry }) {
    const main = bundle[entry.dynamicImports[0]];
    const link = (rel, file) => ({
      tag: "link",
      attrs: { rel, href: `/${file}`, crossorigin: true },
      injectTo: "head",
    });
    const styles = Array.from(main.viteMetadata.importedCss, (file) => link("stylesheet", file));
    return [link("modulepreload", main.fileName), ...styles];
  },
};

/**
 * The first frame is the boot theme's colour. Its script is written into the page, and the stylesheets go into the
 * body, where they hold back only what follows them, so that this frame waits for no other file.
 * @type {import("vite").Plugin}
 */
const paintAtOnce = {
  name: "paint-at-once",
  transformIndexHtml(html) {
    const script = readFileSync(join(ROOT, "src/renderer/theme-boot.js"), "utf8");
    const hash = createHash("sha256").update(script).digest("base64");
    const sheets = (html.match(STYLESHEET_LINKS) ?? []).join("");
    // Otherwise the second would be asked for only once the first has come.
    const fetched = sheets.replaceAll('rel="stylesheet"', 'rel="preload" as="style"');
    return html
      .replace(STYLESHEET_LINKS, "")
      .replace("script-src 'self'", `$& 'sha256-${hash}'`)
      .replace("<!-- theme-boot.js -->", () => `<script>${script}</script>`)
      .replace("</head>", `${fetched}$&`)
      .replace("<body>", `$&${sheets}`);
  },
};

const STYLESHEET_LINKS = /<link rel="stylesheet"[^>]*>/g;

/** A plugin bundles the speech worker and copies its 27 MB runtime; a busy machine would have it reported as slow. */
const UNTIMED = { checks: { bundlerTimings: false } };

/** @returns {import("vite").InlineConfig} */
export const pageBundle = (outDir) => ({
  ...common,
  root: join(ROOT, "src/renderer"),
  publicDir: "public",
  plugins: [pageTexts, react(), tailwindcss(), preloadMain, paintAtOnce],
  resolve: {
    // With the same entry, both speech libraries share one ONNX runtime and its one WebAssembly file.
    alias: [
      ...Object.entries(alias).map(([find, replacement]) => ({ find, replacement })),
      { find: /^onnxruntime-web$/, replacement: "onnxruntime-web/webgpu" },
    ],
  },
  worker: { format: "es", rolldownOptions: UNTIMED },
  build: {
    outDir: join(outDir, "renderer"),
    emptyOutDir: true,
    target: "esnext",
    modulePreload: { polyfill: false },
    reportCompressedSize: false,
    rolldownOptions: UNTIMED,
    // The page comes from the local disk; the bench watches its first load.
    chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
  },
});

/** One self-contained file each: an engine loads it by path, far from our node_modules. */
export const extensionBundles = () =>
  readdirSync(join(ROOT, "src/extensions"))
    .filter((name) => /^(oru-desktop-.*|workspace-session|sefa-policy)\.ts$/.test(name))
    .map((name) => nodeProgram(join("src/extensions", name), { write: false }));

/** The threads of the host and of its reader of documents, each in one file too, so that the host finds it whether or not it is built itself. */
export const threadBundles = () =>
  [
    "changes/page-text-thread.ts",
    "comms/copy-index-thread.ts",
    "comms/writer/comms-writer-thread.ts",
    "intake/extraction/file-intake-process.ts",
    "intake/extraction/file-intake-worker.ts",
    "intake/store/file-intake-store.ts",
    "comms/index/comms-index-thread.ts",
  ].map((name) =>
    nodeProgram(join("src/main", name), {
      write: false,
      rolldownOptions: { output: { codeSplitting: false } },
    }),
  );
