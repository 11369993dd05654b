/** Registers kept functions, hands models and data to Models and the Library, watches Documents and Drawers. */
export async function startShelf() {}

export function stopShelf() {}
