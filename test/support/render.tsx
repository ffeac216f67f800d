import { i18n } from "@shared/i18n/translate";
import { cleanup, render } from "@testing-library/react";
import type { ReactNode } from "react";
import { I18nextProvider } from "react-i18next";
import { afterEach } from "vitest";

// The test's document has no layer above the page, and shows everything where it stands.
HTMLElement.prototype.showPopover ??= () => {};

// A view that a test leaves standing would go on after its document is gone.
afterEach(cleanup);

const WithTexts = ({ children }: { children: ReactNode }) => (
  <I18nextProvider i18n={i18n}>{children}</I18nextProvider>
);

export function renderWithTexts(component: ReactNode) {
  return render(component, { wrapper: WithTexts });
}
