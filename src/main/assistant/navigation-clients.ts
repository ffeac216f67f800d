/*
 * Keeps one pair of speech and navigation clients for each page, made when the page first asks and
 * dropped when it is destroyed or everything stops. All pairs share one judge, which is replaced
 * when the TypeSafe key in the environment changes and is handed over at every lookup. Navigation
 * reads its pages through readScope, sends assessments back to its own page and passes outcomes to
 * the receipt writer.
 */
import type { WorkspaceContentRegistry } from "@main/content/registry/workspace-content-registry";
import type { ZolReadService } from "@main/records/client/zol-read-service";
import { boundRecords, withPresentTitle } from "@main/references/present-names";
import type { Caller, ShellPage } from "@main/shell/ipc-types";
import { copilotNavigationChannels } from "@shared/assistant/channels";
import type { NavigationOutcome } from "@shared/assistant/copilot-navigation";
import { CopilotSpeech, type CopilotSpeechConfig, speechConfig } from "./copilot-speech";
import { CopilotNavigation } from "./navigation/copilot-navigation";
import { createNavigationJudge } from "./navigation/navigation-judge";

interface CopilotClient {
  speech: CopilotSpeech;
  navigation: CopilotNavigation;
}

export interface NavigationServices {
  content: WorkspaceContentRegistry;
  records: Pick<ZolReadService, "titles">;
}

/** So long the pages wait for the present titles of their records. */
const TITLES_WAIT_MS = 1_000;

/** Hears what came of a request to go somewhere. */
type ReceiptWriter = (text: string, label: string, outcome: NavigationOutcome) => void;

/** What each page needs for going where its user asks, typed or spoken. It ends with the page. */
export function createNavigationClients({ content, records }: NavigationServices, receipt: ReceiptWriter) {
  const clients = new Map<number, CopilotClient>();
  let judgeKey = process.env.TYPESAFE_API_KEY;
  let judge = createNavigationJudge(judgeKey);

  async function readScope(workspaceId: string) {
    const { root, contentWorkspaceId, pages } = await (await content.store(workspaceId)).snapshot();
    const titles = await records.titles(workspaceId, boundRecords(pages), TITLES_WAIT_MS);
    // As JSON the two parts of the identity stay apart; simply joined, "a" with "bc" would equal
    // "ab" with "c". A permit for a page is good only while this string stays the same.
    return {
      identity: JSON.stringify([root, contentWorkspaceId]),
      pages: pages.map((page) => withPresentTitle(page, titles)),
    };
  }

  function createClient(page: ShellPage): CopilotClient {
    const client = {
      speech: new CopilotSpeech(speechConfigIfAny()),
      navigation: new CopilotNavigation(
        readScope,
        judge,
        (assessment) => page.send(copilotNavigationChannels.onAssessment.name, assessment),
        receipt,
      ),
    };
    clients.set(page.id, client);
    // Work still running for the page is aborted, and without the delete the map would hold on to
    // clients of pages long gone.
    page.onDestroyed(() => {
      cancel(client);
      clients.delete(page.id);
    });
    return client;
  }

  return {
    of({ page }: Caller): CopilotClient {
      const key = process.env.TYPESAFE_API_KEY;
      // It comes and goes with the user's credentials.
      if (key !== judgeKey) {
        judgeKey = key;
        judge = createNavigationJudge(key);
      }
      const client = clients.get(page.id) ?? createClient(page);
      // Needed at every lookup, since a client made earlier may hold a former judge. Passing the
      // same judge changes nothing, while another one cancels the client's active request and its
      // permits.
      client.navigation.setJudge(judge);
      return client;
    },

    stop(): void {
      // Cancelled before the map is emptied, because the map is the only way to reach the clients.
      for (const client of clients.values()) cancel(client);
      clients.clear();
    },
  };
}

function cancel({ speech, navigation }: CopilotClient): void {
  navigation.cancel();
  speech.cancel();
}

/** An address that may not be used counts as none. */
function speechConfigIfAny(): CopilotSpeechConfig | null {
  try {
    return speechConfig();
  } catch {
    return null;
  }
}
