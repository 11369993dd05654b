/*
 * A PostgreSQL server words its messages in its own language, which only a superuser may change. These are
 * the words before the colon: https://www.postgresql.org/docs/current/nls-translator.html
 */

/** Of errors. The translations of FATAL and PANIC aren’t needed: psql says itself that the server is gone. */
export const SERVER_ERRORS =
  'ERROR|FATAL|PANIC|FEHLER|ERREUR|ERRORE|ERRO|FEL|BŁĄD|HATA|ОШИБКА|ПОМИЛКА|შეცდომა|오류|错误'

export const SERVER_NOTICES = [
  'WARNING|NOTICE|INFO|DEBUG|LOG',
  'WARNUNG|HINWEIS|ATTENTION|ATTENZIONE|NOTIFICA|AVISO|NOTA|VARNING|NOTIS|OSTRZEŻENIE|UWAGA|UYARI|NOT',
  'ПРЕДУПРЕЖДЕНИЕ|ЗАМЕЧАНИЕ|ПОПЕРЕДЖЕННЯ|ПОВІДОМЛЕННЯ|გაფრთხილება|경고|알림|警告|注意',
].join('|')
