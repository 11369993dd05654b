/* Hands an open file to another process, by a socket between the two. */
#include <errno.h>
#include <string.h>
#include <sys/socket.h>

/* A message of one byte that carries it. */
struct parcel {
  char byte;
  struct iovec bytes;
  _Alignas(struct cmsghdr) char room[CMSG_SPACE(sizeof(int))];
};

static inline struct msghdr message_of(struct parcel *parcel) {
  parcel->bytes = (struct iovec){.iov_base = &parcel->byte, .iov_len = 1};
  return (struct msghdr){
      .msg_iov = &parcel->bytes,
      .msg_iovlen = 1,
      .msg_control = parcel->room,
      .msg_controllen = sizeof parcel->room,
  };
}

/* 0, or -1 with the reason. */
static inline int send_file(int to, int file) {
  struct parcel parcel = {0};
  struct msghdr message = message_of(&parcel);
  struct cmsghdr *head = CMSG_FIRSTHDR(&message);
  head->cmsg_len = CMSG_LEN(sizeof file);
  head->cmsg_level = SOL_SOCKET;
  head->cmsg_type = SCM_RIGHTS;
  memcpy(CMSG_DATA(head), &file, sizeof file);
  return sendmsg(to, &message, MSG_NOSIGNAL) == 1 ? 0 : -1;
}

/* The file; -1 with the reason, which is 0 when the other side has closed. */
static inline int receive_file(int from, int flags) {
  struct parcel parcel = {0};
  struct msghdr message = message_of(&parcel);
  int file = -1;
  if (recvmsg(from, &message, flags) < 0) return -1;
  errno = 0;
  if (message.msg_controllen) memcpy(&file, CMSG_DATA(CMSG_FIRSTHDR(&message)), sizeof file);
  return file;
}
