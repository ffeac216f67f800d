import { i18n } from "@shared/i18n/translate";
import { render } from "@testing-library/react";
import type { ReactNode } from "react";
import { I18nextProvider } from "react-i18next";

// The test's document has no layer above the page, and shows everything where it stands.
HTMLElement.prototype.showPopover ??= () => {};

const WithTexts = ({ children }: { children: ReactNode }) => (
  <I18nextProvider i18n={i18n}>{children}</I18nextProvider>
);

export function renderWithTexts(component: ReactNode) {
  return render(component, { wrapper: WithTexts });
}
