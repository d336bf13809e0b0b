/** Only workers have these. The benchmark's worker is checked together with its page, whose types lack them. */
interface FileSystemSyncAccessHandle {
  close(): void;
}
interface FileSystemFileHandle {
  createSyncAccessHandle(): Promise<FileSystemSyncAccessHandle>;
}
