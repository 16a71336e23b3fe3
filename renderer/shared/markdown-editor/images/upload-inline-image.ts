import { messageOf } from '@common/errors/message-of';
import { apiClient } from '@shared/api/api-client';
import { useLogger } from '@shared/page/useLogger';
import { ACCEPTED_IMAGE_TYPES, isAcceptedImage } from './accepted-images';

/** Sends an image to the current account's site and gives its address there. */
export async function uploadInlineImage(file: File): Promise<string> {
  if (!isAcceptedImage(file)) {
    throw new Error(`Invalid image format. Accepted formats: ${ACCEPTED_IMAGE_TYPES.join(', ')}`);
  }
  const logger = useLogger();
  try {
    const form = new FormData();
    form.append('file', file);
    const { response } = await apiClient.post('/inlineImages/upload.json', form);
    const url = addressIn(response);
    if (url) return url;
    void logger.error('MarkdownEditor', 'Could not find file URL in response:', response);
    throw new Error('Failed to get file URL from upload response');
  } catch (error) {
    const reason = messageOf(error);
    void logger.error('MarkdownEditor', 'Error uploading inline image:', reason);
    throw new Error(`Failed to upload image: ${reason}`, { cause: error });
  }
}

/** The sites' versions name it differently. */
function addressIn(reply: unknown): string | undefined {
  const { location, link, file, url } = fieldsOf(reply);
  const { url: fileUrl, downloadURL } = fieldsOf(file);
  return [location, link, fileUrl, downloadURL, url].find(
    (address): address is string => typeof address === 'string' && address !== '',
  );
}

const fieldsOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null ? { ...value } : {};
