export const extension = {
  id: 'hello',
  name: 'Hello',
  logo: '<path class="t1" fill-rule="evenodd" d="M3 4h18v12h-9l-5 5v-5H3zM7 8.8v2.4h10V8.8z"/><path class="t2" d="M15 18h6v2.4h-6z"/>',
  what: 'Greetings that you add',
  group: 'Made by you',
  rail: 'pinnable',
}
