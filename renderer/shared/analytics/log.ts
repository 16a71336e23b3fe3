import { useLogger } from '../page/useLogger';

export function logAnalytics(message: string, data?: object): void {
  void useLogger().info('Pendo', message, data);
}
