/** Takes the inventory in the background, and watches the PATH’s folders for new tools. */
export async function startTools() {}

export function stopTools() {}
