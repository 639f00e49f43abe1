#!/usr/bin/env python3
"""Clicks through an exported album in Chromium as a person would, and fails at the first dead link,
missing picture or script error. The pages are opened as files, under the browser's normal rules.

    walk_in_browser.py FOLDER PAGES PHOTOS [SCREENSHOT_FOLDER]

For a web album it prints the title and the names of the photos as the browser shows them.
"""
import base64
import json
import os
import pathlib
import signal
import subprocess
import sys
import tempfile
import time

PATIENCE = 120  # Seconds; only a failure takes that long.


class Browser:
    """Chromium, which reads commands on descriptor 3 and answers on 4."""

    def __init__(self, profile):
        self.process = subprocess.Popen(
            ["sh", "-c", 'exec chromium "$@" 3<&0 4>&1 </dev/null >/dev/null 2>&1', "sh",
             "--headless", "--no-sandbox", "--disable-gpu", "--disable-dev-shm-usage",
             "--disable-background-networking", "--remote-debugging-pipe",
             "--user-data-dir=" + profile],
            stdin=subprocess.PIPE, stdout=subprocess.PIPE, start_new_session=True)
        self.received = b""
        self.count = 0
        self.contexts = {}  # Where scripts run, by frame.
        self.session = None
        self.attach(self.ask("Target.createTarget", url="about:blank")["targetId"])

    def close(self):
        os.killpg(self.process.pid, signal.SIGKILL)
        self.process.wait()

    def attach(self, target):
        self.session = None
        self.session = self.ask("Target.attachToTarget", targetId=target, flatten=True)["sessionId"]
        for domain in "Page", "Runtime", "Log":
            self.ask(domain + ".enable")
        self.ask("Emulation.setDeviceMetricsOverride", width=1280, height=720, deviceScaleFactor=1,
                 mobile=False)

    def receive(self):
        while b"\0" not in self.received:
            self.received += self.process.stdout.read1() or sys.exit("Chromium has ended.")
        message, self.received = self.received.split(b"\0", 1)
        return json.loads(message)

    def ask(self, method, **params):
        self.count += 1
        message = {"id": self.count, "method": method, "params": params}
        if self.session:
            message["sessionId"] = self.session
        self.process.stdin.write(json.dumps(message).encode() + b"\0")
        self.process.stdin.flush()
        while (answer := self.receive()).get("id") != self.count:
            self.notice(answer.get("method"), answer.get("params"))
        return answer.get("result", {})

    def notice(self, event, details):
        if event == "Runtime.executionContextCreated":
            self.contexts[details["context"]["auxData"]["frameId"]] = details["context"]["id"]
        elif event in ("Runtime.exceptionThrown", "Page.javascriptDialogOpening") or (
                event == "Log.entryAdded" and details["entry"]["level"] == "error"):
            sys.exit(f"The browser complains: {details}")

    def value(self, frame, expression):
        """In the frame of that name, or in the whole window. None while the frame is loading."""
        tree = self.ask("Page.getFrameTree").get("frameTree", {})
        for node in tree.get("childFrames", []) if frame else [tree]:
            known = node.get("frame", {})
            if known.get("id") in self.contexts and (not frame or known.get("name") == frame):
                answer = self.ask("Runtime.evaluate", expression=expression, returnByValue=True,
                                  contextId=self.contexts[known["id"]])
                return answer.get("result", {}).get("value")
        return None

    def until(self, frame, condition):
        """Waits until the frame has all its pictures and the condition holds."""
        whole = ("document.readyState == 'complete' && "
                 f"[...document.images].every(image => image.naturalWidth) && ({condition})")
        return wait_for(lambda: self.value(frame, whole), f"{condition} in '{frame}'")

    def click_at(self, frame, x, y):
        if frame:
            corner = self.value("", box_of(f"frame[name={frame}]"))
            x, y = x + corner["x"], y + corner["y"]
        for kind in "mouseMoved", "mousePressed", "mouseReleased":
            self.ask("Input.dispatchMouseEvent", type=kind, x=x, y=y, clickCount=1,
                     button="none" if kind == "mouseMoved" else "left")

    def click(self, frame, selector):
        box = self.until(frame, box_of(selector))
        self.click_at(frame, box["x"] + box["width"] / 2, box["y"] + box["height"] / 2)

    def photograph(self, name):
        if len(sys.argv) > 4:
            picture = base64.b64decode(self.ask("Page.captureScreenshot")["data"])
            pathlib.Path(sys.argv[4], name + ".png").write_bytes(picture)


def wait_for(question, what):
    end = time.monotonic() + PATIENCE
    while not (answer := question()):
        if time.monotonic() > end:
            sys.exit("It never came to " + what)
        time.sleep(0.02)
    return answer


def box_of(selector):
    return f"document.querySelector({json.dumps(selector)})?.getBoundingClientRect().toJSON()"


def is_page(number):
    return f"location.pathname.endsWith('/page_{number}.html')"


def walk_web_pages(browser, pages):
    def follow(link, number):
        # At high quality a page is wider than the window.
        arrow = f"img[src='{link}_link.gif']"
        browser.until("", box_of(arrow))
        browser.value("", f"document.querySelector({json.dumps(arrow)}).scrollIntoView()")
        browser.click("", arrow)
        browser.until("", f"{is_page(number)} && document.body.innerText.includes('{number} of')")

    for number in range(2, pages + 1):
        follow("next", number)
    follow("prev", pages - 1)
    browser.photograph("web_page")
    follow("first", 1)
    follow("last", pages)


def expect_shown(browser, number, pages):
    """All frames agree on the page."""
    browser.until("pages", is_page(number))
    browser.until("thumbnails", f"[...document.querySelectorAll('.shown')].map(a => a.id) + '' == "
                                f"'{number}' && indicator_{number}_top_left.src.includes('top_left')")
    browser.until("arrows", f"next_page.href.endsWith('_{number + 1}.html')" if number < pages
                  else "!next_page.href")
    browser.until("topbar", f"album.page == {number}")


def open_photo(browser, area):
    """Clicks into the middle of a photo, which opens in a window of its own."""
    box = browser.value("pages", box_of("img"))
    corners = [int(number) for number in area["coords"].split(",")]
    browser.click_at("pages", box["x"] + sum(corners[0::2]) / 4, box["y"] + sum(corners[1::2]) / 4)
    window = wait_for(lambda: [target["targetId"]
                               for target in browser.ask("Target.getTargets")["targetInfos"]
                               if target["url"] == area["href"]], area["href"])[0]
    album_session = browser.session
    browser.attach(window)
    browser.until("", "document.images[0]?.src.includes('/photos/photo_')")
    browser.photograph("photo")
    browser.session = album_session
    browser.ask("Target.closeTarget", targetId=window)
    browser.ask("Page.bringToFront")


def walk_web_album(browser, pages, photos):
    def follow(frame, selector, number):
        browser.click(frame, selector)
        expect_shown(browser, number, pages)

    expect_shown(browser, 1, pages)
    print(browser.value("topbar", "caption.textContent"))
    opened = set()
    for number in range(1, pages + 1):
        if number > 1:
            follow("arrows", "#next_page", number)
        browser.photograph(f"web_album_{number}")
        for area in browser.value("pages", "[...document.querySelectorAll('area')].map("
                                           "({coords, href, title}) => ({coords, href, title}))"):
            open_photo(browser, area)
            opened.add(area["href"])
            print(area["title"])
    if len(opened) != photos:
        sys.exit(f"The pages lead to {len(opened)} of {photos} photos.")

    follow("arrows", "#prev_page", pages - 1)
    follow("arrows", "#first_page", 1)
    follow("arrows", "#last_page", pages)
    follow("topbar", "a", 1)
    follow("thumbnails", "a[id='2']", 2)
    follow("arrows", "#last_page", pages)

    # The slide show goes round, and runs on until it is stopped.
    browser.click("topbar", "button")
    browser.until("topbar", "slideshow.src.includes('_down') && album.page == 1")
    browser.click("topbar", "button")
    browser.until("topbar", "timer == 0")


def main():
    folder, pages, photos = pathlib.Path(sys.argv[1]).absolute(), int(sys.argv[2]), int(sys.argv[3])
    is_album = (folder / "main.html").exists()
    sys.stdout.reconfigure(encoding="utf-8")
    with tempfile.TemporaryDirectory(ignore_cleanup_errors=True) as profile:
        browser = Browser(profile)
        try:
            start = folder / ("main.html" if is_album else "page_1.html")
            browser.ask("Page.navigate", url=start.as_uri())
            if is_album:
                walk_web_album(browser, pages, photos)
            else:
                walk_web_pages(browser, pages)
        finally:
            browser.close()


main()
