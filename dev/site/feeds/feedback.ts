import { DONE, refused } from '../api/answers';
import { sent } from '../api/queries';
import { api } from '../api/routing';

/** Keeps what people write to the makers, with the attachments that were uploaded for it. */
export const feedbackRoute = api('POST', '/feedback.json', (request) => {
  const { world, installation, person } = request;
  const fields = sent(request, 'feedback');
  if (!fields.message && !fields.summary) return refused(422, 'There is no message');
  const refs = Array.isArray(fields.pendingFileAttachments) ? fields.pendingFileAttachments : [];
  const attachments = refs.flatMap((ref) => {
    const upload = world.files.takeUpload(person, String(ref));
    return upload ? [{ name: upload.name, size: upload.content.size }] : [];
  });
  if (attachments.length < refs.length) return refused(422, 'An attachment was not uploaded');
  installation.feedback.add({
    userId: person.id,
    receivedAt: world.now().toISOString(),
    fields: { ...fields },
    attachments,
  });
  return { status: 201, ...DONE };
});
