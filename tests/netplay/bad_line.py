"""A bad line between games on this machine: every game gets a network of its own, 50 ms and now and then up to 70 away
from the relay, and two packets in a hundred are lost. Needs root and the Debian packages vde-switch and vde-wirefilter.
"""
import subprocess
import tempfile

DELAY, LOSS = "50+20", "2"


class BadLine:
    listens = "0.0.0.0"

    def __init__(self, games):
        self.games, self.running = games, []

    def __enter__(self):
        try:
            self._run("ip netns add brawl")
            self._run("ip -n brawl link set lo up")
            self._run("ip netns exec brawl sysctl -qw net.ipv4.ip_forward=1")
            for i in range(self.games):
                self._connect(i)
        except Exception:
            self.__exit__()
            raise
        return self

    def __exit__(self, *_):
        for process in self.running:
            process.kill()
            process.wait()
        for name in ["brawl"] + [f"brawl{i}" for i in range(self.games)]:
            subprocess.run(["ip", "netns", "del", name], stderr=subprocess.DEVNULL)

    def place(self, i=""):
        """What a command begins with that runs on the machine of that game, or in the middle."""
        return ["ip", "netns", "exec", f"brawl{i}"]

    def relay(self, i):
        """Where that game finds the middle."""
        return f"10.77.{i}.1"

    def host(self, i):
        """Where it finds the machine of the first game."""
        return "10.77.0.2" if i else "127.0.0.1"

    def _run(self, command):
        subprocess.run(command.split(), check=True)

    def _start(self, *command):
        self.running.append(subprocess.Popen(command, stdin=subprocess.PIPE, stdout=subprocess.DEVNULL,
                                             stderr=subprocess.DEVNULL))

    def _connect(self, i):
        folder, near, far = tempfile.mkdtemp(), f"brawlnear{i}", f"brawlfar{i}"
        self._run(f"ip netns add brawl{i}")
        for device in (near, far):
            self._run(f"ip tuntap add mode tap {device}")
        self._start("vde_switch", "--hub", "--tap", near, "--sock", folder + "/hub")
        self._start("sh", "-c", f"while ! [ -e {folder}/hub/ctl ]; do sleep 0.1; done; "
                                f"exec wirefilter -v {folder}/hub:tap://{far} -d {DELAY} -l {LOSS}")
        subprocess.run(["sleep", "0.5"])
        for device, place, address in ((near, f"brawl{i}", 2), (far, "brawl", 1)):
            self._run(f"ip link set {device} netns {place}")
            self._run(f"ip -n {place} addr add 10.77.{i}.{address}/24 dev {device}")
            self._run(f"ip -n {place} link set {device} up")
        self._run(f"ip -n brawl{i} link set lo up")
        self._run(f"ip -n brawl{i} route add default via {self.relay(i)}")
