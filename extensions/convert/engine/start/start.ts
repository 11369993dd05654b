/**
 * Ends what a crash left: the printer’s Chrome, conversions whose run is over. Answers things that are
 * handed to Convert.
 */
export async function start() {}
