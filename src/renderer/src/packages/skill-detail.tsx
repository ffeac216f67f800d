/*
 * Shows one skill with its origin and its text as Markdown. Its button puts the skill's invocation
 * into the prompt and switches to the chat.
 */
import { Button } from "@renderer/kit/button";
import { TextFileContext } from "@renderer/markdown/markdown-elements";
import { MarkdownRenderer } from "@renderer/markdown/markdown-renderer";
import { useAppStore } from "@renderer/store/app-store";
import { useStaleGuard } from "@renderer/util/use-stale-guard";
import { invocationToken, SKILL_SOURCE } from "@shared/commands/oru-command";
import { isRpcSkillPath, splitFrontmatter } from "@shared/packages/skill-file";
import type { SkillInfo } from "@shared/packages/types";
import { Play } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import { SkillOrigin } from "./skill-origin";

/** Read as Markdown, frontmatter would be one long heading. */
function withFencedFrontmatter(content: string): string {
  const parts = splitFrontmatter(content);
  // Four tildes, so that a line of three in the frontmatter doesn't close the fence. Nothing is
  // put between the closing fence and the body, which has to bring its own line break.
  return parts ? `~~~~yaml\n${parts.frontmatter}\n~~~~${parts.body}` : content;
}

/** Empty when the file can't be read. */
async function readSkill({ path, description }: SkillInfo): Promise<string> {
  // There is no file behind such a path, so the description stands in for the text.
  if (isRpcSkillPath(path)) return description;
  // A rejected read and a null result both end as empty text; the effect below has no catch and
  // relies on this.
  return withFencedFrontmatter((await oruDesktop.skills.read(path).catch(() => null)) ?? "");
}

function run({ name }: SkillInfo): void {
  const { insertPrompt, setCurrentView } = useAppStore.getState();
  insertPrompt(invocationToken(name, SKILL_SOURCE), true);
  setCurrentView("chat");
}

export function SkillDetail({ skill }: { skill: SkillInfo }) {
  const { t } = useTranslation();
  const [detail, setDetail] = useState("");
  const guard = useStaleGuard();

  useEffect(() => {
    // Taken before the read, so that a later run outdates this one: if A is followed by B, a late
    // answer for A is dropped.
    const isLatest = guard.begin();
    void readSkill(skill).then((text) => isLatest() && setDetail(text));
  }, [skill, guard]);

  return (
    <article className="max-w-3xl" aria-label={skill.name}>
      <header className="lineup mb-4 items-start">
        <div className="fill grid grid-cols-1">
          <h2 className="title cut">{skill.name}</h2>
          <SkillOrigin path={skill.path} />
        </div>
        <Button variant="primary" icon={Play} onClick={() => run(skill)}>
          {t("skills.runButton")}
        </Button>
      </header>
      <TextFileContext value={skill.path}>
        <MarkdownRenderer content={detail} />
      </TextFileContext>
    </article>
  );
}
