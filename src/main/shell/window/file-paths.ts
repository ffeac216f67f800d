import type { Session } from "../browser/protocol";

/** The paths of the page's file objects in the list that stands in the global `handle`; "" where there is none. */
export async function readFilePaths(session: Session, handle: string): Promise<string[]> {
  const { result: list } = await session.send("Runtime.evaluate", {
    expression: `globalThis[${JSON.stringify(handle)}]`,
    objectGroup: handle,
  });
  if (!list.objectId) return [];
  try {
    const { result } = await session.send("Runtime.getProperties", {
      objectId: list.objectId,
      ownProperties: true,
    });
    const files = result.filter(({ enumerable }) => enumerable);
    return await Promise.all(files.map(({ value }) => pathOf(session, value?.objectId ?? "")));
  } finally {
    session.post("Runtime.releaseObjectGroup", { objectGroup: handle });
  }
}

function pathOf(session: Session, objectId: string): Promise<string> {
  return session.send("DOM.getFileInfo", { objectId }).then(
    ({ path }) => path,
    () => "",
  );
}
