import { cx } from "@renderer/kit/class-names";
import type { useContextMenu } from "@renderer/kit/context-menu";
import { buildCodeBlockContextMenu, buildLinkContextMenu } from "@renderer/kit/text-context-menus";
import { copyText, getSelectedText, isTextName } from "@renderer/util/clipboard";
import { tabStopWhileScrollable } from "@renderer/util/element-measure";
import { openExternal } from "@renderer/util/open-external";
import { ImageOff } from "lucide-react";
import {
  type ComponentProps,
  createContext,
  createElement,
  type MouseEvent,
  memo,
  type ReactElement,
  use,
} from "react";
import type { Components, ExtraProps } from "react-markdown";
import { linkedFile, looksLikeFilePath, openFileFromChat } from "./chat-file-link";
import codeStyles from "./code/code.module.css";
import { CodeScroll } from "./code/code-scroll";
import { CopyButton } from "./code/copy-button";
import { LineNumberedCode } from "./code/line-numbered-code";
import { isRenderableSvg, SvgBlock } from "./code/svg-block";
import { linkedHeading } from "./linked-heading";

export const ShowMenuContext = createContext<ReturnType<typeof useContextMenu>["show"]>(() => {});

/** False for a text about another project: its paths would open the active workspace's files of the same name. */
export const FileLinksContext = createContext(true);

/** The path of the file whose text this is: its links start there, not from the project's folder. */
export const TextFileContext = createContext<string | undefined>(undefined);

function useCodeMenu(code: string, isCode: boolean) {
  const showMenu = use(ShowMenuContext);
  return (event: MouseEvent) => code && showMenu(event, buildCodeBlockContextMenu(code, isCode));
}

function Link({ node: _, href, ...attributes }: ComponentProps<"a"> & ExtraProps) {
  const opensFiles = use(FileLinksContext);
  const textFile = use(TextFileContext);
  const showMenu = use(ShowMenuContext);
  function open(link: Element) {
    if (!href) return;
    // Other answers have notes of the same numbers.
    const answer = link.closest("[data-prose]");
    const note = href.startsWith("#") && answer?.querySelector(`#${CSS.escape(href.slice(1))}`);
    const place = note || (answer && linkedHeading(answer, href));
    const file = opensFiles && linkedFile(href);
    if (place) place.scrollIntoView({ block: "center" });
    else if (file) void openFileFromChat(file, textFile);
    else openExternal(href);
  }

  return (
    <a
      {...attributes}
      href={href}
      className="link"
      // The words of a link can say anything; this shows where it leads.
      data-tooltip={href?.startsWith("http") ? href : undefined}
      onClick={(event) => {
        event.preventDefault();
        open(event.currentTarget);
      }}
      onContextMenu={(event) => {
        const link = event.currentTarget;
        if (href)
          showMenu(
            event,
            buildLinkContextMenu(href, () => open(link)),
          );
      }}
    />
  );
}

function PlainCode({ text }: { text: string }) {
  const onContextMenu = useCodeMenu(text, false);
  const open = () => void openFileFromChat(text);
  const behaviour: ComponentProps<"code"> =
    use(FileLinksContext) && looksLikeFilePath(text)
      ? {
          className: "link",
          role: "link",
          tabIndex: 0,
          onClick: open,
          onKeyDown: ({ key }) => key === "Enter" && open(),
        }
      : // A drag that selects part of the code ends in a click, too.
        { onClick: () => text && !getSelectedText() && copyText(text) };
  return (
    <code {...behaviour} onContextMenu={onContextMenu}>
      {text}
    </code>
  );
}

export const CodeBlock = memo(function CodeBlock({ text, language }: { text: string; language: string }) {
  const isText = isTextName(language);
  const onContextMenu = useCodeMenu(text, !isText);
  const body = text.endsWith("\n") ? text.slice(0, -1) : text;
  // While it grows, a drawing in the drawing may end like the whole: that one is broken, the next is not.
  if (isRenderableSvg(text)) return <SvgBlock key={body} raw={body} />;
  return (
    <div className={cx("flex items-start", codeStyles.codeBox)}>
      <CodeScroll className="min-w-0 flex-1 p-3" isText={isText} onContextMenu={onContextMenu}>
        {language ? (
          <code className={`language-${language}`}>
            <LineNumberedCode content={body} language={language} />
          </code>
        ) : (
          <PlainCode text={text} />
        )}
      </CodeScroll>
      <CopyButton text={text} isText={isText} className="m-2" />
    </div>
  );
});

/** Its text, and its language in the name of a class. */
type Code = ReactElement<{ className?: string; children?: string }>;

/** With its signs, or its line, on the side that its first letter says. */
const startingByLetter =
  (Block: "ul" | "ol" | "blockquote") =>
  ({ node: _, ...attributes }: ComponentProps<typeof Block> & ExtraProps) =>
    createElement(Block, { dir: "auto", ...attributes });

export const MARKDOWN_ELEMENTS: Components = {
  a: Link,
  ul: startingByLetter("ul"),
  ol: startingByLetter("ol"),
  blockquote: startingByLetter("blockquote"),
  pre({ children }) {
    const { className = "", children: text = "" } = (children as Code).props;
    return <CodeBlock text={text} language={/^language-(\S*)/.exec(className)?.[1] ?? ""} />;
  },
  code: ({ children }) => <PlainCode text={String(children ?? "")} />,
  table: ({ node: _, ...attributes }) => (
    <div ref={tabStopWhileScrollable} className="overflow-x-auto [--thumb:var(--color-scrollbar)]">
      <table dir="auto" {...attributes} />
    </div>
  ),
  // Never fetched: an address in an answer could carry the workspace's data away.
  img: ({ alt, src }) => (
    <span className="quiet" data-tooltip={src}>
      <ImageOff className="icon mr-1 inline align-[-0.125em]" />
      {alt || src}
    </span>
  ),
};
