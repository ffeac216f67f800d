/*
 * Covers which evidence uploads are accepted and how picked files become uploads. Names and base64
 * are checked directly with validEvidenceUploads. For pickEvidenceFiles, picking supplies fakes
 * for the dialog, the file reader and the current scope, so sizes and a change of workspace can be
 * set without real files.
 */
import { pickEvidenceFiles } from "@main/records/pick-evidence-files";
import { validEvidenceUploads } from "@shared/records/evidence-files";
import { expect, test, vi } from "vitest";

const MIB = 1024 * 1024;

test("evidence has a plain name of a known type and sound base64", () => {
  const named = (name: string) => validEvidenceUploads([{ name, contentBase64: "QQ==" }]);
  const names = [
    "report.PDF",
    "pdf",
    "a.b.txt",
    "report.pdf.exe",
    "a/b.pdf",
    "a\\b.pdf",
    "a\n.pdf",
    " ",
    "x",
  ];
  // Case is ignored and the last extension decides, so "report.pdf.exe" fails. A bare "pdf" passes
  // without a dot, while slashes, backslashes and line breaks are refused.
  expect(names.filter(named)).toEqual(["report.PDF", "pdf", "a.b.txt"]);
  const holding = (contentBase64: string) => validEvidenceUploads([{ name: "a.pdf", contentBase64 }]);
  // Padding must be present, at the end and of the right length, and the URL-safe characters "-"
  // and "_" are refused, as is empty content.
  expect(["QQ==", "QUI=", "", "Q===", "QQ=A", "QQ", "Q-_="].filter(holding)).toEqual(["QQ==", "QUI="]);
});

function picking(sizes: number[]) {
  // The first digit in the path is the index into sizes, so this works for up to ten files. An
  // unknown index gives an empty buffer.
  const read = vi.fn(async (path: string) => Buffer.alloc(sizes[Number(path.match(/\d/)?.[0])] ?? 0));
  // The names hold "a" followed by a combining diaeresis, as some file systems return them. The
  // test expects the single composed letter.
  const pick = vi.fn(async () => sizes.map((_, n) => `/picked/Fa\u0308hre ${n}.pdf`));
  return { pick, read, scope: vi.fn(() => "trip") };
}

test("picked files are read up to ten megabytes in all", async () => {
  expect(await pickEvidenceFiles(picking([]))).toEqual([]);
  // Two files of 5 MiB reach the limit exactly and pass. Three of 4 MiB make 12 and fail, although
  // each alone would fit.
  const files = await pickEvidenceFiles(picking([5 * MIB, 5 * MIB]));
  expect(files.map(({ name }) => name)).toEqual(["Fähre 0.pdf", "Fähre 1.pdf"]);
  await expect(pickEvidenceFiles(picking([4 * MIB, 4 * MIB, 4 * MIB]))).rejects.toThrow("invalid");
  // Six files of one byte are far below the size limit, so it is their number that is refused, and
  // before any of them is read.
  const tooMany = picking(Array(6).fill(1));
  await expect(pickEvidenceFiles(tooMany)).rejects.toThrow("invalid");
  expect(tooMany.read).not.toHaveBeenCalled();
});

test.each(["pick", "read"] as const)(
  "files are dropped when the workspace changes during the %s",
  async (step) => {
    const collaborators = picking([1]);
    // The present behaviour is taken out before the mock is replaced. Looking it up inside the new
    // function would find that function itself and never end.
    const work = collaborators[step].getMockImplementation() as () => Promise<never>;
    collaborators[step].mockImplementation(async (...args) => {
      // The scope changes after the step has begun and before its result is there, so a scope
      // compared only at the start would miss it.
      collaborators.scope.mockReturnValue("another trip");
      return work(...(args as []));
    });
    await expect(pickEvidenceFiles(collaborators)).rejects.toThrow("disconnected");
  },
);
