// An npm registry, its package pages and the engines' catalogue, on loopback.
import { once } from "node:events";
import { createServer } from "node:http";

const PAGE_SIZE = 50;

/**
 * @typedef {object} Published
 * @property {string} name
 * @property {Record<string, string>} tags The version of each dist-tag.
 * @property {Record<string, string>} [skills] The description of each skill that it brings.
 * @property {string} [description]
 * @property {string} [author]
 * @property {string} [type]
 * @property {number} [downloads]
 */

const compact = new Intl.NumberFormat("en", { notation: "compact", maximumFractionDigits: 1 });

const card = (origin, { name, description = "", author = "someone", type = "package", downloads = 0 }) => `
  <article data-package-card="true" data-package-name="${name}" data-package-downloads="${downloads}">
    <h2>${name}</h2><small data-type="${type}">${type}</small>
    <p class="packages-desc">${description}</p>
    <div class="packages-meta"><span>${author}</span> <span>${compact.format(downloads)}/mo</span></div>
    <a href="${origin}/package/${name}">npm</a>
  </article>`;

/** @param {Published[]} packages */
export async function startPackageSite(packages) {
  /** @type {string[]} */
  const lookups = [];
  const named = (name) => packages.filter((published) => published.name === name);

  const server = createServer((request, response) => {
    const { pathname, searchParams } = new URL(request.url, origin);
    const [, area, ...rest] = pathname.split("/").map(decodeURIComponent);
    const showCards = (shown) =>
      response
        .writeHead(200, { "content-type": "text/html; charset=utf-8" })
        .end(shown.map((published) => card(origin, published)).join(""));

    if (area === "package") return showCards(named(rest.join("/")));
    if (area === "packages") {
      const page = Number(searchParams.get("page") ?? 1);
      return showCards(packages.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE));
    }
    lookups.push(pathname);
    const [name, wanted = ""] = rest;
    const [{ tags, skills } = {}] = named(name);
    const version = tags && (/^\d/.test(wanted) ? wanted : tags[wanted]);
    response.writeHead(version ? 200 : 404, { "content-type": "application/json" });
    response.end(JSON.stringify(version ? { name, version, skills } : { error: "Not found" }));
  });
  await once(server.listen(0, "127.0.0.1").unref(), "listening");
  const origin = `http://127.0.0.1:${server.address().port}`;

  return {
    env: {
      npm_config_registry: `${origin}/registry/`,
      ORU_DESKTOP_CATALOG_URL: `${origin}/packages`,
      ORU_DESKTOP_PACKAGE_PAGES_URL: `${origin}/package`,
    },
    /** The paths that the registry was asked for. */
    lookups,
    close: () => void server.close().closeAllConnections(),
  };
}
