/** For an address that nothing answers to any more: shows the list that it belonged to. */
export function redirect(address: string): undefined {
  location.replace(`#${address}`);
}
