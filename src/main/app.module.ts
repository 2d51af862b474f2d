import { Module } from '@nestjs/common';
import { ActivityModule } from './features/activity/activity.module';
import { AgentAccessModule } from './features/agent-access/agent-access.module';
import { AppLifecycleModule } from './features/app-lifecycle/app-lifecycle.module';
import { ClipboardModule } from './features/clipboard/clipboard.module';
import { CredentialsModule } from './features/credentials/credentials.module';
import { FolderSyncModule } from './features/folder-sync/folder-sync.module';
import { MemoryHubModule } from './features/memory-hub/memory-hub.module';
import { PreferencesModule } from './features/preferences/preferences.module';
import { RemoteMachineModule } from './features/remote-machine/remote-machine.module';
import { SkillsHubModule } from './features/skills-hub/skills-hub.module';
import { SystemStatusModule } from './features/system-status/system-status.module';
import { WorkbenchAuthModule } from './features/workbench-auth/workbench-auth.module';

/** The features in the order in which they start. */
@Module({
  imports: [
    AppLifecycleModule,
    ClipboardModule,
    SystemStatusModule,
    PreferencesModule,
    RemoteMachineModule,
    CredentialsModule,
    WorkbenchAuthModule,
    FolderSyncModule,
    ActivityModule,
    AgentAccessModule,
    MemoryHubModule,
    SkillsHubModule,
  ],
})
export class AppModule {}
