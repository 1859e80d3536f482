/** Holidays and days on which people celebrate, by month and day. */
export const diasFestivos: Readonly<Record<string, string>> = {
  '01-01': 'Año Nuevo',
  '02-05': 'Día de la Constitución',
  '02-14': 'San Valentín',
  '03-21': 'Natalicio de Benito Juárez',
  '05-01': 'Día del Trabajo',
  '05-05': '5 de Mayo',
  '05-10': 'Día de las Madres',
  '09-15': 'Noche del Grito',
  '09-16': 'Independencia',
  '11-02': 'Día de Muertos',
  '11-20': 'Revolución',
  '12-12': 'Día de la Virgen',
  '12-24': 'Nochebuena',
  '12-25': 'Navidad',
  '12-31': 'Fin de Año',
}
