/** Nothing from the network, whatever the sender wrote. The frame's sandbox already forbids scripts and forms. */
const POLICY = `<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'; img-src data:">`;

/** Before the mail's own first tag: a policy doesn't cover what stands above it. */
export function mailDocument(html: string, showsQuotes: boolean): string {
  const hidden = "<style>blockquote { display: none !important }</style></head>";
  return POLICY + (showsQuotes ? html : html.replace("</head>", hidden));
}

export const hasQuotes = (html: string) => html.includes("<blockquote");
