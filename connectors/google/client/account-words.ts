/** What names one of several connected accounts, for the functions’ lines. */
export const ACCOUNT = 'the Google address, like ada@example.com'
