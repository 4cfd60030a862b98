/** Common slips of the pen. Nothing stands here that is a word of its own, in English or another language that members write. */
export const MISSPELT: ReadonlyMap<string, string> = new Map(
  `teh the|thier their|recieve receive|recieved received|recieving receiving|seperate separate|seperately separately|definately definitely|definitly definitely
occured occurred|occurence occurrence|untill until|wether whether|becuase because|beacuse because|becasue because|accomodate accommodate|accomodation accommodation
acheive achieve|aquire acquire|apparantly apparently|arguement argument|begining beginning|beleive believe|buisness business|calender calendar|collegue colleague|collegues colleagues|comittee committee
commitee committee|concious conscious|definate definite|embarass embarrass|enviroment environment|existance existence|experiance experience|familar familiar|finaly finally|foriegn foreign|freind friend
freinds friends|goverment government|gaurantee guarantee|garantee guarantee|happend happened|immediatly immediately|independant independent|knowlege knowledge|liason liaison|maintainance maintenance
managment management|neccessary necessary|necesary necessary|neccesary necessary|noticable noticeable|occassion occasion|oppurtunity opportunity|posession possession|prefered preferred|priviledge privilege
probaly probably|proffesional professional|publically publicly|reccomend recommend|recomend recommend|refered referred|relevent relevant|responsability responsibility|resturant restaurant
shedule schedule|succesful successful|successfull successful|suprise surprise|tommorow tomorrow|tommorrow tomorrow|tomorow tomorrow|truely truly|unfortunatly unfortunately|usefull useful|wierd weird|writting writing
alot a lot|doesnt doesn't|didnt didn't|isnt isn't|wouldnt wouldn't|couldnt couldn't|shouldnt shouldn't|youre you're|attatched attached|agreeement agreement|contarct contract|invocie invoice
vieleicht vielleicht|villeicht vielleicht|entgültig endgültig|wiederspruch Widerspruch|warscheinlich wahrscheinlich|nähmlich nämlich|addresse Adresse|termien Termin`
    .split(/[|\n]/)
    .map((pair) => {
      const [wrong = '', ...right] = pair.split(' ');
      return [wrong, right.join(' ')] as const;
    }),
);
