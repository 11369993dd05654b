/** What names one of several connected accounts, for the functions’ lines. */
export const ACCOUNT = 'the workspace’s address, like acme.slack.com'
