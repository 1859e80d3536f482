/** What a country's own mobile numbers lack to be reached from everywhere. */
export const PREFIJOS_TELEFONICOS: Readonly<Record<string, string>> = {
  MX: '52',
  CO: '57',
  PE: '51',
  CL: '56',
  // From abroad, mobile numbers have a 9 before the area.
  AR: '549',
  EC: '593',
  GT: '502',
  CR: '506',
  ES: '34',
  VE: '58',
  US: '1',
  CA: '1',
  DO: '1',
  PR: '1',
}
