/** How the Lab’s reader names itself to sites. */
export const UA =
  'Mozilla/5.0 (Macintosh; Mac OS X) AppleWebKit/537.36 (KHTML, like Gecko) TheTessaryLab/1.0'
