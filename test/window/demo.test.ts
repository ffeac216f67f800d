/*
 * Builds the demo in a temporary folder, starts its services, fills its workspaces and then opens
 * the application on the result. The order matters: the filling script needs the environment of
 * the running services, and the application has to find the finished data. One page in each of
 * three workspaces is then visited for a text that the filling must have produced.
 */
import { execFileSync } from "node:child_process";
import { join } from "node:path";
import { launchApp } from "@test/support/app";
import { tempDir } from "@test/support/sandbox";
import { expect, onTestFinished, test } from "vitest";
import { missingPrograms, startHostedServices } from "../demo/hosted-services.mjs";
import { prepareDemo } from "../demo/prepare-demo.mjs";

const FILL_WORKSPACES = join(import.meta.dirname, "../demo/fill-workspaces.mjs");

test.runIf(missingPrograms.length === 0)(
  "the demo has a notebook, and a hosted workspace with changes to review",
  async () => {
    const demo = prepareDemo({ root: tempDir() });
    const services = await startHostedServices(demo.env);
    // Registered right after the start, so the services also stop if a later step fails.
    onTestFinished(services.stop);
    const env = { ...demo.env, ...services.env };
    // Blocks until the script has ended and throws if it fails. `env` replaces the inherited
    // environment, so that is spread in first.
    execFileSync(process.execPath, [FILL_WORKSPACES], { env: { ...process.env, ...env } });

    const { page, pageErrors } = await launchApp({ home: demo.home, dataDir: demo.dataDir, env });
    // Sections belong to the current workspace, so the workspace is switched before the sidebar is
    // used.
    const openSection = async (workspace: string, section: string) => {
      await page.getByRole("button", { name: /Current workspace/ }).click();
      await page.getByRole("button", { name: workspace }).click();
      await page.locator("[data-sidebar]").getByRole("button", { name: section, exact: true }).click();
    };

    await openSection("Azores in June", "Pages");
    await page.getByText("The plan", { exact: true }).click();
    await page.getByRole("textbox", { name: "Page editor" }).getByText("Day by day").waitFor();

    await openSection("Example Family", "Home");
    await page.getByRole("main").getByText("Family command center").waitFor();

    await openSection("Example Travel", "Work");
    await page.getByText("Other change proposals").click();
    await page.getByRole("button", { name: "Review 2 changed items" }).click();
    await page.getByRole("dialog").getByText("food, gardens, pottery").waitFor();
    expect(pageErrors).toEqual([]);
  },
);
