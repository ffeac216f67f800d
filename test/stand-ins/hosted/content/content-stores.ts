import { cpSync, existsSync, mkdirSync, rmSync } from "node:fs";
import { join } from "node:path";
import { WorkspaceContentService } from "@main/content/store/workspace-content-service";
import { openState, type State } from "../state";

/** The pages and files of one workspace, or of the personal space. */
export interface Content {
  /** The id under which references and bindings know it; it stays the same through a reset. */
  authorityId: string;
  store: WorkspaceContentService;
  /** Request ids, and the texts of files. */
  state: State;
}

/** The stores of the folder, each made at its first use by the product's own store. */
export function openContentStores(folder: string) {
  const open = new Map<string, Content>();

  function openContent(key: string): Content {
    const [own, blank] = [join(folder, key), join(folder, `${key}-blank`)];
    if (!existsSync(blank)) {
      rmSync(own, { recursive: true, force: true });
      mkdirSync(own, { recursive: true });
      const first = new WorkspaceContentService(key, own);
      first.command({ type: "initialize", starter: "blank" });
      first.close();
      cpSync(own, blank, { recursive: true });
    }
    if (!existsSync(own)) cpSync(blank, own, { recursive: true });
    const store = new WorkspaceContentService(key, own);
    const content = {
      authorityId: store.snapshot().contentWorkspaceId!,
      store,
      state: openState(join(own, "service.db")),
    };
    open.set(key, content);
    return content;
  }

  return {
    content: (key: string) => open.get(key) ?? openContent(key),
    resetContent(key: string) {
      const content = open.get(key);
      content?.store.close();
      content?.state.close();
      open.delete(key);
      rmSync(join(folder, key), { recursive: true, force: true });
    },
  };
}
