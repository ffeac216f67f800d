import { i18n } from "@shared/i18n/translate";
import { DEFAULT_SETTINGS } from "@shared/settings/default-settings";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { I18nextProvider } from "react-i18next";
import { App } from "./app/app";
import { loadFirstView } from "./app/first-view";
import { applyBootLanguage } from "./i18n/language";
import "./themes/emoji-font.css";

const loadFont = (name: string, sample: string) =>
  void document.fonts.load(`16px "${name}"`, sample).catch(() => {});

// Not called from the top level: the browser looks up its caller's place in the source, and would parse the whole
// script a second time for that.
queueMicrotask(() => {
  // Left to the first text, it would come after it and move it.
  loadFont("Inter Variable", "a");
  // The face covers only emoji, so the sample text has to be one.
  loadFont("OpenMoji Color", "🙂");
});

const root = document.getElementById("root");
if (!root) throw new Error("Root element not found");

// Every component that shows a text copies the instance's own properties. This one has none: it inherits them all.
const pageTexts: typeof i18n = Object.create(i18n);

// Fetched while the frame around it is drawn. Should the settings name another view, that one follows.
void loadFirstView(DEFAULT_SETTINGS.openToHomeOnLaunch);

void applyBootLanguage().then(() =>
  createRoot(root).render(
    <StrictMode>
      <I18nextProvider i18n={pageTexts}>
        <App />
      </I18nextProvider>
    </StrictMode>,
  ),
);
