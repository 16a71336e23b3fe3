import '@main/index';
import { app } from 'electron';

/* The app, whose pages write when they first showed something and when the person's own data. */

const first = process.env['MEASURED_PAGE'] ?? '';

app.on('web-contents-created', (_event, page) => {
  page.on('console-message', ({ message }) => {
    if (!message.startsWith('shown:') || !page.getURL().includes(`/${first}/`)) return;
    console.log(message);
    app.quit();
  });
});
