/** Words of a song and the second from which each line is sung, as players keep them beside the song. */
export interface LyricLine {
  readonly from: number;
  readonly text: string;
}

/** A line may be sung several times: "[00:12.30][01:02.30]la la". What has no time is no line. */
export function readLyrics(file: string): readonly LyricLine[] {
  return file
    .split(/\r?\n/)
    .flatMap((row) => {
      const times = [...row.matchAll(/\[(\d+):(\d+(?:[.:]\d+)?)\]/g)];
      const text = row.replaceAll(/\[[^\]]*\]/g, "").trim();
      return times.map(([, minutes, seconds = ""]) => ({
        from: Number(minutes) * 60 + Number(seconds.replace(":", ".")),
        text,
      }));
    })
    .toSorted((a, b) => a.from - b.from);
}

export function lineAt(lyrics: readonly LyricLine[], time: number): string {
  return lyrics.findLast(({ from }) => from <= time)?.text ?? "";
}
