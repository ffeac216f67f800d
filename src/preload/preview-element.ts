import { SHELL_CHANNELS } from "@shared/shell/page-boot";
import { PREVIEW_ELEMENT, type PreviewFrame } from "@shared/shell/preview-element";
import type { HostLink } from "./bridge";

function createFrame({ url, sandbox }: PreviewFrame, title: string): HTMLIFrameElement {
  const frame = document.createElement("iframe");
  if (sandbox !== undefined) {
    frame.setAttribute("sandbox", sandbox);
    frame.setAttribute("credentialless", "");
  }
  frame.style.cssText = "display:block;width:100%;height:100%;border:0;color-scheme:light;background:white";
  frame.referrerPolicy = "no-referrer";
  frame.title = title;
  frame.src = url;
  return frame;
}

export function definePreviewElement(link: HostLink): void {
  class PreviewElement extends HTMLElement {
    static observedAttributes = ["src", "partition"];
    /** Closed, so that page code can neither read the frame's address nor loosen its sandbox. */
    #root = this.attachShadow({ mode: "closed" });
    #attached: Promise<PreviewFrame | null> | undefined;

    connectedCallback() {
      const args = [this.getAttribute("partition") ?? "", this.getAttribute("src") ?? ""];
      const attached = link.invoke(SHELL_CHANNELS.attachPreview, args) as Promise<PreviewFrame | null>;
      this.#attached = attached;
      void attached.then((frame) => {
        if (frame && this.#attached === attached)
          this.#root.replaceChildren(createFrame(frame, this.ariaLabel ?? ""));
      });
    }

    disconnectedCallback() {
      void this.#attached?.then((frame) => frame && link.send(SHELL_CHANNELS.detachPreview, [frame.token]));
      this.#attached = undefined;
      this.#root.replaceChildren();
    }

    attributeChangedCallback(_name: string, before: string | null, now: string | null) {
      if (!this.#attached || before === now) return;
      this.disconnectedCallback();
      this.connectedCallback();
    }
  }
  customElements.define(PREVIEW_ELEMENT, PreviewElement);
}
