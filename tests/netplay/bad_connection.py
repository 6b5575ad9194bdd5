"""Simulates bad connections between games on this computer. Each game gets its own network. Packets to and from the
relay are delayed by about 50 ms, and two percent of them are lost. Needs root and the Debian packages vde-switch and
vde-wirefilter.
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
            self._run_command("ip netns add brawl")
            self._run_command("ip -n brawl link set lo up")
            self._run_command("ip netns exec brawl sysctl -qw net.ipv4.ip_forward=1")
            for i in range(self.game_count):
                self._connect_game(i)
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
        for i in range(self.game_count):
            for device in self._get_devices(i):  # exist here only if the setup has failed
                subprocess.run(["ip", "link", "del", device], stderr=subprocess.DEVNULL)

    def get_command_prefix(self, game_number=""):
        """Returns the command that runs a program in the network of a game. Without a number, it uses the relay's network."""
        return ["ip", "netns", "exec", f"brawl{game_number}"]

    def get_relay_address(self, game_number):
        """Returns the address at which a game reaches the relay."""
        return f"10.77.{game_number}.1"

    def get_host_address(self, game_number):
        """Returns the address at which a game reaches the first game, whose player is the host."""
        return "10.77.0.2" if game_number else "127.0.0.1"

    def _run_command(self, command):
        subprocess.run(command.split(), check=True)

    def _start_program(self, *command):
        self.processes.append(subprocess.Popen(command, stdin=subprocess.PIPE, stdout=subprocess.DEVNULL,
                                               stderr=subprocess.DEVNULL))

    def _get_devices(self, game_number):
        """Returns the names of the network devices on the game's side and on the relay's side."""
        return f"brawlnear{game_number}", f"brawlfar{game_number}"

    def _connect_game(self, game_number):
        folder, (near, far) = tempfile.mkdtemp(), self._get_devices(game_number)
        self._run_command(f"ip netns add brawl{game_number}")
        for device in (near, far):
            self._run_command(f"ip tuntap add mode tap {device}")
        self._start_program("vde_switch", "--hub", "--tap", near, "--sock", folder + "/hub")
        self._start_program("sh", "-c", f"while ! [ -e {folder}/hub/ctl ]; do sleep 0.1; done; "
                                f"exec wirefilter -v {folder}/hub:tap://{far} -d {DELAY} -l {LOSS}")
        subprocess.run(["sleep", "0.5"])
        for device, network, address in ((near, f"brawl{game_number}", 2), (far, "brawl", 1)):
            self._run_command(f"ip link set {device} netns {network}")
            self._run_command(f"ip -n {network} addr add 10.77.{game_number}.{address}/24 dev {device}")
            self._run_command(f"ip -n {network} link set {device} up")
        self._run_command(f"ip -n brawl{game_number} link set lo up")
        self._run_command(f"ip -n brawl{game_number} route add default via {self.get_relay_address(game_number)}")
