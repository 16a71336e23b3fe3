import { startFramePage } from '@shared/page/start-frame-page';

void startFramePage('ReportProblem', 'Report a Problem', window.desktop.closeReportProblem);
