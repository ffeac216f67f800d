// Which installed packages can move, and to which tag. Pinned versions and installs from git or a folder stay put.

export const NPM_SOURCE_PREFIX = "npm:";
const LATEST_TAG = "latest";
const ANY_VERSION_RANGE = "*";
const DIST_TAG_PATTERN = /^[A-Za-z][\w.-]*$/;
const FLOATING_RANGE_PATTERN = /^[\^~]\d/;
/** A name goes into a path, an address and a command line, and a cloned project can supply it. */
const NPM_NAME_PATTERN = /^(@\w[\w.-]*\/)?\w[\w.-]*$/;

export interface RegistryQuery {
  name: string;
  tag: string;
}

export interface QuonRegistryQuery extends RegistryQuery {
  /** How the plugin's spec was written. */
  specPrefix: typeof NPM_SOURCE_PREFIX | "";
}

/** Of a source that begins with "npm:". A scoped name keeps its leading "@". */
export function splitNameAndVersion(source: string): { name: string; version: string } {
  const spec = source.slice(NPM_SOURCE_PREFIX.length);
  const at = spec.indexOf("@", 1);
  return at < 0 ? { name: spec, version: "" } : { name: spec.slice(0, at), version: spec.slice(at + 1) };
}

function tagQuery(name: string, version: string): RegistryQuery | null {
  const tag = version || LATEST_TAG;
  return NPM_NAME_PATTERN.test(name) && DIST_TAG_PATTERN.test(tag) ? { name, tag } : null;
}

export function oruRegistryQuery(source: string): RegistryQuery | null {
  if (!source.startsWith(NPM_SOURCE_PREFIX)) return null;
  const { name, version } = splitNameAndVersion(source);
  return tagQuery(name, version);
}

/** Unlike Oru, Quon records a plain install as a range, so a range moves to the newest release. */
export function quonRegistryQuery(pluginName: string, dependencySpec: string): QuonRegistryQuery | null {
  const specPrefix = dependencySpec.startsWith(NPM_SOURCE_PREFIX) ? NPM_SOURCE_PREFIX : "";
  const { name, version } = specPrefix
    ? splitNameAndVersion(dependencySpec)
    : { name: pluginName, version: dependencySpec };
  const floats = version === ANY_VERSION_RANGE || FLOATING_RANGE_PATTERN.test(version);
  const query = tagQuery(name, floats ? LATEST_TAG : version);
  return query && { ...query, specPrefix };
}
