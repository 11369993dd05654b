/** What names one of several connected accounts, for the functions’ lines. */
export const ACCOUNT = 'the Sentry organization, like acme'
