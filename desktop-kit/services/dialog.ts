export interface OpenDialogOptions {
  properties: ('openDirectory' | 'createDirectory')[];
  title: string;
}

export interface OpenDialogResult {
  canceled: boolean;
  filePaths: string[];
}

export class SystemDialogService {
  async showOpenDialog(_options: OpenDialogOptions): Promise<OpenDialogResult> {
    return { canceled: true, filePaths: [] };
  }
}
