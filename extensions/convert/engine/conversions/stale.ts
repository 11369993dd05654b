/** Marks as stopped what an engine left working or waiting whose run is over. */
export function stopStale() {}
