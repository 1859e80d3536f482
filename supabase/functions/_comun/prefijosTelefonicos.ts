/** Countries whose own numbers have ten digits: such a number lacks its country's code, which is this. */
export const PREFIJOS_TELEFONICOS: Readonly<Record<string, string>> = {
  MX: '52',
  CO: '57',
  VE: '58',
  US: '1',
  CA: '1',
  DO: '1',
  PR: '1',
}
