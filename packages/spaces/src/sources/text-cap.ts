/** The most characters that a space keeps of one source. */
export const TEXT_CAP = 40_000
