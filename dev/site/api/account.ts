import { sessionCookie } from '../server/identity';
import type { SiteReply, SiteRoute } from '../routes';
import { isOn } from './queries';
import { api, type ApiRequest } from './routing';

/** The signed-in person, the site, and what is switched on there. */
export const accountRoutes: SiteRoute[] = [
  api('GET', '/me.json', me),
  api('GET', '/account.json', account),
  api('GET', '/v/1/settings/branding.json', ({ installation }) => ({
    body: { branding: { logo: installation.logoUrl, theme: { color: installation.color } } },
  })),
  api('GET', '/projects/api/v3/features.json', ({ installation: { settings } }) => ({
    body: {
      features: [
        { key: 'timeblocks', startAt: '2024-01-08T00:00:00Z', endAt: '', scope: '' },
        ...(settings.clientUsersScope === undefined
          ? []
          : [
              {
                key: 'clientusers',
                startAt: '2024-03-04T00:00:00Z',
                endAt: '',
                scope: settings.clientUsersScope,
              },
            ]),
      ],
    },
  })),
];

function me(request: ApiRequest): SiteReply {
  const { person, installation, session, world } = request;
  return {
    // Accounts of older versions come with a token alone and go on with a cookie.
    headers: session ? {} : { 'Set-Cookie': sessionCookie(world.signIns.createSession(person)) },
    body: {
      STATUS: 'OK',
      person: {
        id: String(person.id),
        installationId: String(installation.id),
        'first-name': person.firstName,
        'last-name': person.lastName,
        'email-address': person.email,
        'avatar-url': person.avatarUrl,
        title: person.jobTitle,
        'company-id': String(person.companyId),
        'company-name': installation.companies.get(person.companyId)?.name ?? '',
        'user-type': person.userType,
        'in-owner-company': person.companyId === installation.ownerCompanyId,
        'site-owner': person.isSiteOwner,
        administrator: person.isAdministrator ? '1' : '0',
        isClientUser: person.isClientUser,
        ...(isOn(request, 'fullprofile') && {
          localization: {
            dateFormat: person.dateFormat,
            timeFormat: person.timeFormat,
            timezoneJavaRefCode: person.timeZone,
          },
        }),
        ...(isOn(request, 'includeAuth') && { auth: world.signIns.issueSocketToken(person) }),
      },
    },
  };
}

function account(request: ApiRequest): SiteReply {
  const { installation } = request;
  const { settings } = installation;
  return {
    body: {
      STATUS: 'OK',
      account: {
        id: String(installation.id),
        companyname: installation.companyName,
        companyid: String(installation.ownerCompanyId),
        URL: `https://${installation.host}/`,
        awsRegion: installation.region,
        code: installation.code,
        canUploadFilesDirectly: settings.canUploadFilesDirectly,
        installationTrackingEnabled: settings.trackingEnabled,
        environment: { serviceUrls: { notificationServer: installation.notificationServer } },
        ...(isOn(request, 'getPreferences') && {
          ai: {
            enabled: settings.aiEnabled,
            features: { comment_assistant: { enabled: settings.commentAssistantEnabled } },
          },
        }),
      },
    },
  };
}
