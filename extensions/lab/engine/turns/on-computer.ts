/** What a phone is told whose words would drive more than reading and answering. */
export const ON_COMPUTER = 'Say this on your computer: it works there with leave to run things.'
