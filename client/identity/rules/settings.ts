// What the settings of a person's sign-in answer.

export interface DevicePasskey {
  id: string;
  label: string;
  createdAt: string;
}

export interface SecuritySettings {
  authenticator: boolean;
  backupCodesLeft: number;
  biometrics?: DevicePasskey[];
}

export interface LinkedPasswordEntry {
  id: string;
  email: string;
  /** An address of the platform itself has no password of its own. */
  inHouse?: boolean;
  active?: boolean;
  requiresAppPassword?: boolean;
}

export interface PasswordSettings {
  signIn: { addresses: string[] };
  linked?: LinkedPasswordEntry[];
}
