"""Web pages, as a browser shows them. robots.txt is read first, and a site gets one request a second."""

from ._channel import call


def fetch(url, as_="html"):
    """The page as "html", "text", "picture" (its `file` lies in the place) or "table" (its `tables`)."""
    return call("web.fetch", url=url, **{"as": as_})
