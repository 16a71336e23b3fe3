import type { Installation, Person } from '../world/records';

interface Human {
  firstName: string;
  lastName: string;
  jobTitle: string;
  /** Position of the company in the installation's list; the first is the owner. */
  company: number;
  role?: 'owner' | 'administrator' | 'client';
}

/** The person that demos and tests sign in as; she works on both sites. */
export const MAIN_EMAIL = 'nora.lindqvist@acme.example';

export const ACME_PEOPLE: Human[] = [
  { firstName: 'Nora', lastName: 'Lindqvist', jobTitle: 'Project Lead', company: 0 },
  {
    firstName: 'Tomás',
    lastName: 'Herrera',
    jobTitle: 'Managing Director',
    company: 0,
    role: 'owner',
  },
  { firstName: 'Priya', lastName: 'Raman', jobTitle: 'Product Designer', company: 0 },
  { firstName: 'Jonas', lastName: 'Weber', jobTitle: 'Software Engineer', company: 0 },
  {
    firstName: 'Aoife',
    lastName: 'Brennan',
    jobTitle: 'Operations Manager',
    company: 0,
    role: 'administrator',
  },
  { firstName: 'Malik', lastName: 'Osei', jobTitle: 'Software Engineer', company: 0 },
  { firstName: 'Hanna', lastName: 'Kowalska', jobTitle: 'Content Strategist', company: 0 },
  { firstName: 'Daniel', lastName: 'Fairweather', jobTitle: 'Quality Analyst', company: 0 },
  { firstName: 'Mei', lastName: 'Tanaka', jobTitle: 'Marketing Manager', company: 0 },
  { firstName: 'Luca', lastName: 'Moretti', jobTitle: 'Account Manager', company: 0 },
  {
    firstName: 'Sophie',
    lastName: 'Carlisle',
    jobTitle: 'Head of Digital',
    company: 1,
    role: 'client',
  },
  {
    firstName: 'Omar',
    lastName: 'Haddad',
    jobTitle: 'Facilities Lead',
    company: 2,
    role: 'client',
  },
];

export const BETA_PEOPLE: Human[] = [
  { firstName: 'Ingrid', lastName: 'Solberg', jobTitle: 'Founder', company: 0, role: 'owner' },
  { firstName: 'Nora', lastName: 'Lindqvist', jobTitle: 'Adviser', company: 0 },
  { firstName: 'Mateo', lastName: 'Vargas', jobTitle: 'Architect', company: 0 },
  { firstName: 'Elise', lastName: 'Dubois', jobTitle: 'Interior Designer', company: 0 },
  { firstName: 'Callum', lastName: 'Reid', jobTitle: 'Site Engineer', company: 0 },
  {
    firstName: 'Amara',
    lastName: 'Nwosu',
    jobTitle: 'Office Manager',
    company: 0,
    role: 'administrator',
  },
  {
    firstName: 'Greta',
    lastName: 'Holm',
    jobTitle: 'Client Representative',
    company: 1,
    role: 'client',
  },
];

export const ACME_COMPANIES = [
  'Acme Studio',
  'Harbour & Finch',
  'Northfold Clinics',
  'Bramble Outdoor',
  'Kestrel Rail Services',
  'Maple Court Housing',
  'Sundial Energy',
];

export const BETA_COMPANIES = ['Beta Works', 'Fjordview Hotels', 'Oakridge Schools'];

export function addPeople(installation: Installation, humans: Human[], companies: string[]): void {
  const companyIds = companies.map((name) => installation.companies.add({ name, logoUrl: '' }).id);
  // The seeded people sit where this computer does, so that days and hours agree.
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  humans.forEach((human, index) => {
    const companyId = companyIds[human.company] ?? installation.ownerCompanyId;
    const person: Omit<Person, 'id'> = {
      installationId: installation.id,
      firstName: human.firstName,
      lastName: human.lastName,
      email: emailOf(human),
      avatarUrl: `https://${installation.host}/avatars/${index + 1}.png`,
      jobTitle: human.jobTitle,
      companyId,
      userType: 'account',
      isAdministrator: human.role === 'owner' || human.role === 'administrator',
      isSiteOwner: human.role === 'owner',
      isClientUser: human.role === 'client',
      dateFormat: 'dd/mm/yyyy',
      timeFormat: 'HH:MM',
      timeZone,
    };
    installation.people.add(person);
  });
}

/** One human has one address, whichever site they are on. */
function emailOf({ firstName, lastName }: Human): string {
  const plain = `${firstName}.${lastName}`.normalize('NFD').replace(/[\u0300-\u036f]/g, '');
  return `${plain.toLowerCase()}@acme.example`;
}
