"""Simulates bad connections between games on this machine. Each game gets its own network. Packets to the relay are delayed
by about 50 ms, and two percent of them are lost. Needs root and the Debian packages vde-switch and vde-wirefilter.
"""
import subprocess
import tempfile

DELAY, LOSS = "50+20", "2"  # milliseconds, and percent


class BadConnection:
    listen_address = "0.0.0.0"

    def __init__(self, game_count):
        self.game_count, self.processes = game_count, []

    def __enter__(self):
        try:
            self._run("ip netns add brawl")
            self._run("ip -n brawl link set lo up")
            self._run("ip netns exec brawl sysctl -qw net.ipv4.ip_forward=1")
            for i in range(self.game_count):
                self._connect(i)
        except Exception:
            self.__exit__()
            raise
        return self

    def __exit__(self, *_):
        for process in self.processes:
            process.kill()
            process.wait()
        for name in ["brawl"] + [f"brawl{i}" for i in range(self.game_count)]:
            subprocess.run(["ip", "netns", "del", name], stderr=subprocess.DEVNULL)

    def command_prefix(self, i=""):
        """Returns the command that runs a program in the network of game `i`. Without `i`, it uses the relay's network."""
        return ["ip", "netns", "exec", f"brawl{i}"]

    def relay_address(self, i):
        """Returns the address at which game `i` reaches the relay."""
        return f"10.77.{i}.1"

    def host_address(self, i):
        """Returns the address at which game `i` reaches the first game, whose player is the host."""
        return "10.77.0.2" if i else "127.0.0.1"

    def _run(self, command):
        subprocess.run(command.split(), check=True)

    def _start(self, *command):
        self.processes.append(subprocess.Popen(command, stdin=subprocess.PIPE, stdout=subprocess.DEVNULL,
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
        for device, network, address in ((near, f"brawl{i}", 2), (far, "brawl", 1)):
            self._run(f"ip link set {device} netns {network}")
            self._run(f"ip -n {network} addr add 10.77.{i}.{address}/24 dev {device}")
            self._run(f"ip -n {network} link set {device} up")
        self._run(f"ip -n brawl{i} link set lo up")
        self._run(f"ip -n brawl{i} route add default via {self.relay_address(i)}")
