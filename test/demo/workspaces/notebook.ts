/*
 * Fills a content store with a travel notebook: pages that link to each other, a renamed home page
 * and two files. `initialize` has to come first, because it returns the workspace id that goes
 * into the links and the home page that is saved later. The other pages get fixed ids, which lets
 * a link name a page before it is created.
 */
import type { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import type { PageDocument } from "@shared/content/page-document";
import { pdf, scan } from "@test/intake/documents";
import { bullet, check, heading, pageLink, paragraph, plainText, quote, table, text } from "./blocks";

/** A private notebook about a journey: pages that lead to each other, and two files. */
export function writeNotebook(store: WorkspaceContentService): void {
  const { contentWorkspaceId, pages } = store.command({ type: "initialize", starter: "blank" });
  const link = (pageId: string, label: string) => pageLink(contentWorkspaceId!, pageId, label);

  // Derives the plain body from the same document that it stores, so the two can't drift apart.
  // Without a `parentId` the page has no parent.
  const addPage = (id: string, title: string, document: PageDocument, parentId: string | null = null) =>
    store.command({ type: "create-page", id, parentId, title, body: plainText(document), document });

  // None of the linked pages exists yet. `pageLink` only records the id and the label and looks
  // nothing up, so a mistyped id wouldn't show here.
  addPage("plan", "The plan", [
    paragraph("Five days, three islands, one volcano. Everything we agreed on is here."),
    heading("Where to look"),
    bullet([link("days", "Day by day"), " has the plan, also for bad weather."]),
    bullet([link("packing", "Packing list"), " is half done."]),
    bullet([link("people", "Who is coming"), " tells who eats what."]),
    heading("Still open"),
    check("Book the guide for Sunday"),
    check(["Tell Cleo which boat we take: ", link("ferries", "Ferries")]),
  ]);
  // One width for each of the three cells in a row, with the last left open for the longest text.
  addPage("days", "Day by day", [
    table(
      [72, 96, null],
      ["Day", "Where", "What"],
      ["Fri 12", "Horta", "Arrive at 14:20, walk around the marina"],
      ["Sat 13", "Pico", "First ferry, vineyards, swim at Criação Velha"],
      ["Sun 14", "Pico", "Up the mountain with a guide, if the sky is clear"],
      ["Mon 15", "São Jorge", "The long walk down to Fajã da Caldeira"],
      ["Tue 16", "Horta", "Last coffee at the harbour, flight at 17:05"],
    ),
    paragraph([
      "Cloud on Sunday? Then swap it with Monday. The boats are in ",
      link("ferries", "Ferries"),
      ".",
    ]),
  ]);
  // Goes under `days`, so it is created after that page.
  addPage(
    "ferries",
    "Ferries",
    [
      paragraph("Horta to Madalena takes half an hour. In June there are six a day."),
      table(
        [96, 96, 64, 64],
        ["From", "To", "First", "Last"],
        ["Horta", "Madalena", "07:30", "20:15"],
        ["Madalena", "Horta", "08:15", "21:00"],
      ),
      quote("They don't sail in a strong south wind. Ask at the counter the evening before."),
    ],
    "days",
  );
  // Three of the six items are ticked, which bears out the "half done" on the plan page.
  addPage("packing", "Packing list", [
    heading("For the mountain"),
    check("Boots", true),
    check("Rain jacket", true),
    check("Head lamp for the early start"),
    check("Two litres of water each"),
    heading("For the sea"),
    check("Swimming things", true),
    check("Mask and snorkel"),
  ]);
  addPage("people", "Who is coming", [
    bullet([text("Ana", { bold: true }), ", who has been there before"]),
    bullet([text("Ben", { bold: true }), ", who doesn't eat fish"]),
    bullet([text("Cleo", { bold: true }), ", who joins us on Pico"]),
  ]);

  const home = pages.find(({ id }) => id === "home")!;
  // Body and blocks go back as they came, so only the title changes. The revision dates from
  // `initialize`, so nothing may save the home page in between.
  const { revision: expectedRevision, body, blocks } = home;
  store.command({ type: "save-page", expectedRevision, title: "Azores in June", body, blocks });

  // Date and time agree with the Friday row in `days`. Change them together.
  const flight = pdf(["Flight to Horta, 12 June, 14:20. Three seats. Booking AZ4711."]);
  store.ingest("demo-flight", "Flight to Horta.pdf", flight, "asset", "home");
  const map = scan("Pico: start at the mountain house", "png");
  store.ingest("demo-map", "Trail notes.png", map, "asset", "home");
}
