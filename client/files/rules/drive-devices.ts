/** A computer's folder that is kept in step with a mailbox's files, as it last reported. */
export interface DriveDevice {
  /** `folder` for a folder kept in step. */
  kind: string;
  device: string;
  folder: string;
  computer?: string;
  state?: string;
  files?: number;
  reportedAt?: string;
}
export interface DevicesAnswer {
  devices: DriveDevice[];
}
/** Shown once, to the app that keeps the folder. */
export interface DriveDeviceKey {
  username: string;
  key: string;
  device: string;
}

/** The last name of a path of any computer. */
export const folderName = (folder: string): string => folder.split(/[/\\]/).filter(Boolean).at(-1) ?? folder;

/** What the last run did, in words. */
export const countsText = ({
  uploaded,
  downloaded,
  removed,
  kept,
}: {
  uploaded?: number;
  downloaded?: number;
  removed?: number;
  kept?: number;
}): string =>
  (
    [
      [uploaded, 'sent'],
      [downloaded, 'received'],
      [removed, 'removed'],
      [kept, 'kept twice'],
    ] as const
  )
    .filter(([count]) => count)
    .map(([count, word]) => `${count} ${word}`)
    .join(', ');
