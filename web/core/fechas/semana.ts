/** Monday first. Records keep a weekday by one of these: `clave` (hours, promotions), `iso` (the club) or `ingles` (payroll). */
export const SEMANA = [
  { clave: 'lunes', iso: 1, ingles: 'monday', nombre: 'Lunes', corto: 'Lun', letra: 'L' },
  { clave: 'martes', iso: 2, ingles: 'tuesday', nombre: 'Martes', corto: 'Mar', letra: 'M' },
  { clave: 'miercoles', iso: 3, ingles: 'wednesday', nombre: 'Miércoles', corto: 'Mié', letra: 'X' },
  { clave: 'jueves', iso: 4, ingles: 'thursday', nombre: 'Jueves', corto: 'Jue', letra: 'J' },
  { clave: 'viernes', iso: 5, ingles: 'friday', nombre: 'Viernes', corto: 'Vie', letra: 'V' },
  { clave: 'sabado', iso: 6, ingles: 'saturday', nombre: 'Sábado', corto: 'Sáb', letra: 'S' },
  { clave: 'domingo', iso: 7, ingles: 'sunday', nombre: 'Domingo', corto: 'Dom', letra: 'D' },
] as const
