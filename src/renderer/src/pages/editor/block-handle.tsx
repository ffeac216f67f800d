import { SideMenuExtension } from "@blocknote/core/extensions";
import { DragHandleButton, SideMenu, SideMenuController, useExtension } from "@blocknote/react";
import type { ComponentProps } from "react";

type Options = ComponentProps<typeof SideMenuController>["floatingUIOptions"];

/** The library knows the height of a heading only by its own look. Here, its handle would stand beside the next line. */
const besideFirstLine: Options = {
  useFloatingOptions: {
    middleware: [
      {
        name: "besideFirstLine",
        fn({ elements: { reference }, rects }) {
          const block = "contextElement" in reference ? reference.contextElement : undefined;
          const line = block?.querySelector(".bn-inline-content, td p, th p");
          if (!block || !line) return {};
          const top = line.getBoundingClientRect().top - block.getBoundingClientRect().top;
          const middle = top + Number.parseFloat(getComputedStyle(line).lineHeight) / 2;
          return { y: rects.reference.y + middle - rects.floating.height / 2 };
        },
      },
    ],
  },
};

/**
 * The margin beside the text has room for one button. It stays while it is dragged: a page that scrolls meanwhile would
 * hide it, and the keyboard that it gives back would select something else, so that the block would stay where it was, too.
 */
function HandleButton() {
  const { freezeMenu, unfreezeMenu } = useExtension(SideMenuExtension);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the handlers are about the button in it
    <div onDragStart={freezeMenu} onDragEnd={unfreezeMenu}>
      <SideMenu>
        <DragHandleButton />
      </SideMenu>
    </div>
  );
}

/** What a block is moved by, and its menu. */
export const BlockHandle = () => (
  <SideMenuController sideMenu={HandleButton} floatingUIOptions={besideFirstLine} />
);
