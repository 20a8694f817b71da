// In place of each `import()` of the build. A browser doesn't fetch a module again that it couldn't
// fetch once, nor any that imports it; a plain file it does. So all files of a module are fetched as
// such first, and it is imported when they are there.

/** A file that hasn't come by then won't come at all. */
const patience = 50_000;

/** The scripts that the page itself names, and what has come since. */
let arrived: Set<string> | undefined;
const onTheWay = new Map<string, { arrival: Promise<void>; abort: AbortController }>();

/** Imports a module of which these are the files, shared ones included. */
export async function importModule<Module>(
  run: () => Promise<Module>,
  files: readonly string[] = [],
): Promise<Module> {
  await Promise.all(files.map((file) => fetchOnce(new URL(file, document.baseURI).href)));
  return run();
}

/** Ends the fetching of all that is on its way: whoever needs it asks for it anew. */
export function giveUpFiles(): void {
  for (const { abort } of onTheWay.values()) abort.abort();
}

const readPage = () =>
  new Set<string>(
    [
      ...document.querySelectorAll<HTMLScriptElement>("script[type=module]"),
      ...document.querySelectorAll<HTMLLinkElement>("link[rel=modulepreload]"),
    ].map((el) => ("src" in el ? el.src : el.href)),
  );

function fetchOnce(address: string): Promise<void> | undefined {
  arrived ??= readPage();
  if (arrived.has(address)) return undefined;
  const known = onTheWay.get(address);
  if (known) return known.arrival;
  const abort = new AbortController();
  const arrival = fetchFile(address, abort);
  onTheWay.set(address, { arrival, abort });
  return arrival;
}

async function fetchFile(address: string, abort: AbortController): Promise<void> {
  const timer = setTimeout(() => abort.abort(), patience);
  try {
    const answer = await fetch(address, { signal: abort.signal });
    // Instead of a missing file, servers and hotspots send a page.
    const isScript = answer.headers.get("Content-Type")?.includes("javascript");
    if (!answer.ok || !isScript) throw new Error(`${answer.status}`);
    await answer.arrayBuffer();
    arrived?.add(address);
  } catch (error) {
    throw new Error(`${address} can't be fetched`, { cause: error });
  } finally {
    clearTimeout(timer);
    onTheWay.delete(address);
  }
}
