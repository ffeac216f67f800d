/*
 * Fills a new workspace according to its profile: first the plain records, then a file, then
 * whatever has to be built on top of them. The later steps look up rows and the file by id, so
 * they cannot be moved ahead of the loop or of addFile.
 */
import { addFile } from "../records/files";
import { storeRow } from "../records/records";
import type { Workspace } from "../service";
import { familyRecords } from "./family-records";
import { genericRecords } from "./generic-records";
import { seedHousehold } from "./household";
import { seedPeru } from "./peru/peru";
import { travelRecords } from "./travel-records";
import { seedPlans } from "./trip-plans";

/** The smallest file that a PDF viewer opens. */
const PDF = `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 300 200]/Contents 4 0 R/Resources<</Font<</F 5 0 R>>>>>>endobj
4 0 obj<</Length 51>>stream
BT /F 18 Tf 30 100 Td (Confirmation 4711) Tj ET    
endstream endobj
5 0 obj<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>endobj
trailer<</Root 1 0 R>>
%%EOF
`;

export function seed(workspace: Workspace): void {
  // True for "plain" as well, in line with the lookup below, which falls back to travelRecords for
  // any profile it does not name.
  const isTravel = workspace.profile !== "generic" && workspace.profile !== "family";
  const records =
    { generic: genericRecords, family: familyRecords }[workspace.profile as string] ?? travelRecords;
  for (const [entity, id, values] of records()) {
    storeRow(workspace, { entity, id, counter: 1, values, archived: false });
  }
  // The fixed id is what the Peru plan attaches as its evidence and signed contract.
  addFile(workspace, "confirmation.pdf", Buffer.from(PDF), { id: "file-confirmation" });
  if (isTravel) seedPlans(workspace);
  if (workspace.profile === "travel-booked") seedPeru(workspace);
  if (workspace.profile === "family") seedHousehold(workspace);
}
