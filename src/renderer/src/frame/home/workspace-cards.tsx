import { useAppStore } from "@renderer/store/app-store";
import { Folder } from "lucide-react";
import { openWorkspace } from "./home-actions";

const CARD_COUNT = 3;

const lastTwoSegments = (path: string) => path.split("/").slice(-2).join("/");

export function WorkspaceCards() {
  const workspaces = useAppStore((state) => state.workspaces);
  return (
    <div className="grid @max-md/main:grid-cols-1 grid-cols-3 @max-2xl/main:gap-2 gap-3">
      {workspaces.slice(0, CARD_COUNT).map(({ id, name, path }) => (
        <button
          key={id}
          type="button"
          className="card flex items-center @max-2xl/main:gap-2 gap-3 @max-2xl/main:px-3"
          onClick={() => openWorkspace(id)}
        >
          <Folder className="icon text-dim" />
          <span className="grid min-w-0">
            <strong className="strong cut">{name}</strong>
            <span className="small quiet cut">{lastTwoSegments(path)}</span>
          </span>
        </button>
      ))}
    </div>
  );
}
