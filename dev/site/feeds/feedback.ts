import { DONE, refused } from '../api/answers';
import { sent } from '../api/queries';
import { api } from '../api/routing';

/** Keeps what people write to the makers, with the attachments that were uploaded for it. */
export const feedbackRoute = api('POST', '/feedback.json', (request) => {
  const { world, installation, person } = request;
  const fields = sent(request, 'feedback');
  if (!fields.message && !fields.summary) return refused(422, 'There is no message');
  const refs = Array.isArray(fields.pendingFileAttachments) ? fields.pendingFileAttachments : [];
  const files = refs.map((ref) => world.files.takeUpload(person, String(ref)));
  if (files.includes(undefined)) return refused(422, 'An attachment was not uploaded');
  installation.feedback.add({
    userId: person.id,
    receivedAt: world.now().toISOString(),
    fields: { ...fields },
  });
  return { status: 201, ...DONE };
});
