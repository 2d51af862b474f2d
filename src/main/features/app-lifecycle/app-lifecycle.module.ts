/*
 * Provides the life cycle service and binds its analytics token to the desktop kit's client, or to
 * null when none is registered.
 */
import { ANALYTICS_CLIENT, type AnalyticsClient } from '@desktop-kit/services/analytics';
import { Module } from '@nestjs/common';
import { APP_LIFECYCLE_ANALYTICS, AppLifecycleService } from './app-lifecycle.service';

@Module({
  providers: [
    AppLifecycleService,
    {
      provide: APP_LIFECYCLE_ANALYTICS,
      inject: [{ token: ANALYTICS_CLIENT, optional: true }],
      useFactory: (client?: AnalyticsClient) => client ?? null,
    },
  ],
})
export class AppLifecycleModule {}
