/*
 * Sockets that lie in folders, for the programs of one run among themselves. The wall shuts them,
 * since one could lead to any program of this computer; without them Python's managers and fork
 * servers fail, and PyTorch's loaders of data.
 *
 * What the wall leaves open is a joined pair, and taking an open file from another process behind
 * the same wall. So whoever binds a socket puts a file in its place that tells of an end to knock
 * on. Whoever connects takes that end, makes a new pair, and sends one half of it through.
 */
#define _GNU_SOURCE
#include "open-file.h"

#include <errno.h>
#include <fcntl.h>
#include <limits.h>
#include <stdbool.h>
#include <stddef.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/un.h>
#include <unistd.h>

/* The ends to knock on lie above the files that programs count on. */
#define LEAST_END 100

/* What was bound here, since programs ask for its address. Kept for good: there are only a few. */
struct bound {
  ino_t socket;
  struct sockaddr_un address;
  socklen_t length;
  struct bound *before;
};
static struct bound *last_bound;

/* Closes the files that are open, and keeps the reason of a failure. */
static int close_all(int one, int other, int answer) {
  int reason = errno;
  if (one >= 0) close(one);
  if (other >= 0) close(other);
  errno = reason;
  return answer;
}

static int fail(int reason) {
  errno = reason;
  return -1;
}

/* One of ours is half of a pair from the start; nobody binds or accepts on such a one otherwise. */
static bool is_ours(int file) {
  struct sockaddr_un peer;
  socklen_t length = sizeof peer;
  return !syscall(SYS_getpeername, file, &peer, &length) && peer.sun_family == AF_UNIX;
}

/* The path of an address; false when it is a name without a file, which nobody here can have. */
static bool path_of(const struct sockaddr *address, socklen_t length, char path[PATH_MAX]) {
  size_t start = offsetof(struct sockaddr_un, sun_path);
  if (address->sa_family != AF_UNIX || length <= start || length > sizeof(struct sockaddr_un)) {
    return false;
  }
  memcpy(path, (const char *)address + start, length - start);
  path[length - start] = 0;
  return *path;
}

/* The program goes on with another socket under the same number. */
static int replace(int old, int with) {
  int closes = fcntl(old, F_GETFD) & FD_CLOEXEC ? O_CLOEXEC : 0;
  if (fcntl(with, F_SETFL, fcntl(old, F_GETFL))) return -1;
  return dup3(with, old, closes) < 0 ? -1 : 0;
}

/* Another process makes those of TCP, and a signal may come meanwhile, which no program expects. */
int socket(int domain, int type, int protocol) {
  int made, ends[2];
  do made = (int)syscall(SYS_socket, domain, type, protocol);
  while (made < 0 && errno == EINTR);
  if (made >= 0 || domain != AF_UNIX || errno != EACCES) return made;
  if (socketpair(domain, type, protocol, ends)) return fail(EACCES);
  close(ends[1]);
  return ends[0];
}

int bind(int file, const struct sockaddr *address, socklen_t length) {
  char path[PATH_MAX], text[32];
  if (!is_ours(file)) return (int)syscall(SYS_bind, file, address, length);
  if (!path_of(address, length, path)) return fail(EACCES);
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_SEQPACKET | SOCK_CLOEXEC, 0, ends)) return -1;
  int end = fcntl(ends[1], F_DUPFD_CLOEXEC, LEAST_END);
  close(ends[1]);
  int place = end < 0 ? -1 : open(path, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
  if (place < 0) {
    if (errno == EEXIST) errno = EADDRINUSE;
    return close_all(ends[0], end, -1);
  }
  int letters = snprintf(text, sizeof text, "%d %d", getpid(), end);
  struct bound *bound = calloc(1, sizeof *bound);
  struct stat its;
  if (!bound || write(place, text, letters) != letters || replace(file, ends[0]) ||
      fstat(file, &its)) {
    unlink(path);
    free(bound);
    close(end);
    return close_all(place, ends[0], -1);
  }
  close_all(place, ends[0], 0);
  /* Some systems let only parents take their children's files. The wall keeps all others out. */
  prctl(PR_SET_PTRACER, PR_SET_PTRACER_ANY, 0, 0, 0);
  bound->socket = its.st_ino;
  bound->length = length;
  memcpy(&bound->address, address, length);
  bound->before = __atomic_exchange_n(&last_bound, bound, __ATOMIC_ACQ_REL);
  return 0;
}

int listen(int file, int most) {
  return is_ours(file) ? 0 : (int)syscall(SYS_listen, file, most);
}

int getsockname(int file, struct sockaddr *restrict address, socklen_t *restrict length) {
  struct stat its;
  const struct bound *bound = last_bound;
  if (bound && !fstat(file, &its) && S_ISSOCK(its.st_mode)) {
    while (bound && bound->socket != its.st_ino) bound = bound->before;
  } else bound = NULL;
  if (!bound) return (int)syscall(SYS_getsockname, file, address, length);
  memcpy(address, &bound->address, *length < bound->length ? *length : bound->length);
  *length = bound->length;
  return 0;
}

/* The end that the file in a socket's place tells of; -1 when nobody is there any more. */
static int end_at(const char *path) {
  char text[32] = {0};
  int process, end;
  int place = open(path, O_RDONLY | O_NONBLOCK | O_CLOEXEC);
  if (place < 0) return fail(errno == ENOENT ? ENOENT : EACCES);
  ssize_t letters = read(place, text, sizeof text - 1);
  close(place);
  if (letters < 1 || sscanf(text, "%d %d", &process, &end) != 2) return fail(ECONNREFUSED);
  int holder = (int)syscall(SYS_pidfd_open, process, 0);
  if (holder < 0) return fail(ECONNREFUSED);
  int taken = (int)syscall(SYS_pidfd_getfd, holder, end, 0);
  close(holder);
  return taken < 0 ? fail(ECONNREFUSED) : taken;
}

int connect(int file, const struct sockaddr *address, socklen_t length) {
  char path[PATH_MAX];
  if (!is_ours(file)) return (int)syscall(SYS_connect, file, address, length);
  if (!path_of(address, length, path)) return fail(EACCES);
  int end = end_at(path);
  if (end < 0) return -1;
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends)) return close_all(end, -1, -1);
  bool heard = !send_file(end, ends[1]);
  close(end);
  return close_all(ends[0], ends[1], heard ? replace(file, ends[0]) : fail(ECONNREFUSED));
}

int accept4(int file, struct sockaddr *restrict address, socklen_t *restrict length, int flags) {
  if (!is_ours(file)) return (int)syscall(SYS_accept4, file, address, length, flags);
  int made = receive_file(file, flags & SOCK_CLOEXEC ? MSG_CMSG_CLOEXEC : 0);
  if (made < 0) return fail(errno ? errno : ECONNABORTED);
  if (flags & SOCK_NONBLOCK) fcntl(made, F_SETFL, fcntl(made, F_GETFL) | O_NONBLOCK);
  if (address) syscall(SYS_getpeername, made, address, length);
  return made;
}

int accept(int file, struct sockaddr *restrict address, socklen_t *restrict length) {
  return accept4(file, address, length, 0);
}
