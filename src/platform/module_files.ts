// The build wraps each `import()` in `importModule`. If a browser couldn't fetch a module once, it
// never tries again, nor does it load any module that imports this one. Plain files can be fetched
// again. So all files of a module are fetched as plain files first, and the module is imported when
// all of them have arrived.

/** How long to wait for a file, in milliseconds. */
const patience = 50_000;

/** The addresses of the scripts that the page itself names, and of all files fetched since. */
let arrived: Set<string> | undefined;
const onTheWay = new Map<string, { arrival: Promise<void>; abort: AbortController }>();

/**
 * Imports a module. `files` are all files that it needs, including those that it shares with
 * others.
 */
export async function importModule<Module>(
  run: () => Promise<Module>,
  files: readonly string[] = [],
): Promise<Module> {
  await Promise.all(files.map((file) => fetchOnce(new URL(file, document.baseURI).href)));
  return run();
}

/**
 * Cancels the fetching of all files that haven't arrived yet. The next import fetches them again.
 */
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
    // Some servers and hotspots answer with a web page if a file is missing.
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
