/** Nothing from the network, whatever the sender wrote. The frame's sandbox already forbids scripts and forms. */
const POLICY = `<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'; img-src data:">`;

/** From the side that its first letter says, unless the sender has set one. */
const DIRECTION = `<style>:is(p, div, li, td, th, h1, h2, h3, h4, h5, h6, blockquote, pre, body):not([dir], [dir] *, [style*=direction], [style*=direction] *)
{ unicode-bidi: plaintext }</style>`;

/** Breaks a long web address. In a table only that, or words would be squeezed, too; and it keeps room for some letters. */
const WRAPPING = `<style>body { overflow-wrap: break-word } [data-long-address] { overflow-wrap: anywhere }
:is(td, th):has([data-long-address]) { min-width: 10em }</style>`;
const LONG_ADDRESS = /<a(?=\s[^<>]*>\s*https?:[^\s<]{40})/gi;

/** Before the mail's own first tag: a policy doesn't cover what stands above it. */
export function mailDocument(html: string, showsQuotes: boolean): string {
  const hidden = "<style>blockquote { display: none !important }</style></head>";
  const shown = showsQuotes ? html : html.replace("</head>", hidden);
  return POLICY + DIRECTION + WRAPPING + shown.replace(LONG_ADDRESS, "<a data-long-address");
}

export const hasQuotes = (html: string) => html.includes("<blockquote");
